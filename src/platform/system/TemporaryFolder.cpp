#include "platform/system/TemporaryFolder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <system_error>

namespace Platform {

namespace fs = std::filesystem;

// Locks a folder, without waiting. Returns a file descriptor that holds the lock until it is closed, or -1 if
// another process has the lock.
static int Lock(const fs::path& folder) {
    // Without O_CLOEXEC, the lock stays when the program restarts itself by exec: the new process goes on
    // using the same files, which other processes would otherwise delete.
    int lock = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW);
    if (lock >= 0 && ::flock(lock, LOCK_EX | LOCK_NB) == 0) return lock;
    ::close(lock);
    return -1;
}

// Deletes folders of processes that were killed. Running processes keep theirs locked.
static void DeleteLeftovers(const fs::path& parent, const std::string& namePrefix) {
    std::error_code error;
    for (auto& entry : fs::directory_iterator(parent, error)) {
        if (!entry.path().filename().string().starts_with(namePrefix)) continue;
        int lock = Lock(entry.path());
        if (lock < 0) continue;  // still in use
        fs::remove_all(entry.path(), error);
        ::close(lock);
    }
}

fs::path TemporaryFolder::DefaultParent() {
    std::error_code error;
    auto path = fs::temp_directory_path(error);
    return error ? "/tmp" : path;
}

TemporaryFolder::TemporaryFolder(const std::string& name, const fs::path& parent) {
    DeleteLeftovers(parent, name);
    // Until the folder is locked, another process would delete it as a leftover. So create it under a name
    // that DeleteLeftovers() skips, and rename it once it is locked.
    std::string hidden = parent / ("." + name + "XXXXXX");
    if (!::mkdtemp(hidden.data()))
        throw std::system_error(errno, std::generic_category(),
                                "can't create a folder in " + parent.string());
    m_lock = Lock(hidden);
    m_path = parent / fs::path(hidden).filename().string().substr(1);
    fs::rename(hidden, m_path);
}

TemporaryFolder::~TemporaryFolder() {
    std::error_code error;
    fs::remove_all(m_path, error);
    ::close(m_lock);
}

}  // namespace Platform
