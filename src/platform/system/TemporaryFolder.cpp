#include "platform/system/TemporaryFolder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <system_error>

namespace Platform {

namespace fs = std::filesystem;

static int Hold(const fs::path& folder) {
    // Without O_CLOEXEC: the lock stays when the program restarts itself and goes on using its files.
    int held = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW);
    if (held >= 0 && ::flock(held, LOCK_EX | LOCK_NB) == 0) return held;
    ::close(held);
    return -1;
}

static void DeleteLeftovers(const fs::path& place, const std::string& name) {
    std::error_code error;
    for (auto& entry : fs::directory_iterator(place, error)) {
        if (!entry.path().filename().string().starts_with(name)) continue;
        int left = Hold(entry.path());
        if (left < 0) continue;
        fs::remove_all(entry.path(), error);
        ::close(left);
    }
}

fs::path TemporaryFolder::DefaultParent() {
    std::error_code error;
    auto wanted = fs::temp_directory_path(error);
    return error ? "/tmp" : wanted;
}

TemporaryFolder::TemporaryFolder(const std::string& name, const fs::path& place) {
    DeleteLeftovers(place, name);
    // Lock the folder under another name first, then rename it. Otherwise another process
    // could delete it as a leftover.
    std::string unnamed = place / ("." + name + "XXXXXX");
    if (!::mkdtemp(unnamed.data()))
        throw std::system_error(errno, std::generic_category(), "no folder in " + place.string());
    m_held = Hold(unnamed);
    m_path = place / fs::path(unnamed).filename().string().substr(1);
    fs::rename(unnamed, m_path);
}

TemporaryFolder::~TemporaryFolder() {
    std::error_code error;
    fs::remove_all(m_path, error);
    ::close(m_held);
}

}  // namespace Platform
