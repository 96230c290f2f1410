#include "platform/system/Files.h"

#include <fcntl.h>
#include <pwd.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "platform/Log.h"

namespace Platform {

namespace fs = std::filesystem;

// Returns an empty path for names that could lead out of the folder, since some names come from a server.
std::string Folder::PathOf(std::string_view name) const {
    bool isAllowed = !name.empty() && name != "." && name.find_first_of("/\\") == name.npos &&
                     name.find("..") == name.npos && name.find('\0') == name.npos;
    return isAllowed ? m_path + "/" + std::string(name) : "";
}

std::vector<std::string> Folder::Files() const {
    std::vector<std::string> names;
    std::error_code error;
    for (fs::directory_iterator it(m_path, error), end; !error && it != end; it.increment(error))
        if (it->is_regular_file(error)) names.push_back(it->path().filename());
    return names;
}

bool Folder::Has(std::string_view name) const {
    std::error_code error;
    auto path = PathOf(name);
    return !path.empty() && fs::is_regular_file(path, error);
}

bool Folder::Delete(std::string_view name) const {
    std::error_code error;
    auto path = PathOf(name);
    return !path.empty() && fs::remove(path, error);
}

std::optional<std::string> Folder::Read(std::string_view name) const {
    if (!Has(name)) return {};
    std::ifstream file(PathOf(name), std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(file), {}};
    return file.bad() || !file.is_open() ? std::nullopt : std::optional(std::move(bytes));
}

// Returns true once all bytes are on the disk.
static bool WriteAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        ssize_t written = ::write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes.remove_prefix(written);
    }
    return ::fsync(file) == 0;
}

// If the path is a symbolic link to a file, returns the path of that file, which may not exist yet.
static std::string FollowLinks(const fs::path& link) {
    auto path = link;
    std::error_code error;
    constexpr int linkLimit = 40;  // as in the kernel; links can form a loop
    // The target can be relative to the link's folder. An absolute one replaces the whole path.
    for (int i = 0; i < linkLimit && fs::is_symlink(path, error); ++i)
        path = path.parent_path() / fs::read_symlink(path, error);
    // The caller replaces the file: that must not happen to a device such as /dev/null.
    return fs::exists(path, error) && !fs::is_regular_file(path, error) ? link : path;
}

// Writes a temporary file and then renames it, so that the old file stays intact if writing fails.
bool Folder::Write(std::string_view name, std::string_view bytes) const {
    if (PathOf(name).empty()) return false;
    // Players can keep their settings elsewhere and link to them. So replace the link's target, not the link.
    auto path = FollowLinks(PathOf(name));
    auto temporary = path + ".XXXXXX";  // mkostemp() makes it unique: the game may be running twice.
    int file = ::mkostemp(temporary.data(), O_CLOEXEC);
    bool isWritten = file >= 0 && WriteAll(file, bytes);
    int reason = errno;
    if (file >= 0 && ::close(file) != 0 && isWritten) {
        isWritten = false;
        reason = errno;
    }
    if (isWritten && ::rename(temporary.c_str(), path.c_str()) != 0) {
        isWritten = false;
        reason = errno;
    }
    if (!isWritten) {
        ::unlink(temporary.c_str());
        DebugUtil::LogError("can't write ", path, ": ", std::strerror(reason));
        return false;
    }
    // The file's new name is only on the disk once the folder is written too.
    int folder = ::open(fs::path(path).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder >= 0) {
        ::fsync(folder);
        ::close(folder);
    }
    return true;
}

namespace Folders {

namespace {
Folder packaged("");  // assets that are installed with the game
Folder cache("");     // Downloaded assets and logs stay; each start deletes all other files.
Folder settings("");  // preferences
Folder data("");      // the players' progress and login secrets
}  // namespace

std::string UserPath(const char* variable, const char* underHome) {
    if (auto* path = std::getenv(variable); path && *path) return path;
    if (auto* home = std::getenv("HOME"); home && *home) return std::string(home) + underHome;
    auto* user = ::getpwuid(::getuid());
    return std::string(user ? user->pw_dir : ".") + underHome;
}

void Set(std::string packagedPath, std::string cachePath, std::string settingsPath, std::string dataPath) {
    packaged = Folder(std::move(packagedPath));
    cache = Folder(std::move(cachePath));
    settings = Folder(std::move(settingsPath));
    data = Folder(std::move(dataPath));
    for (auto* folder : {&cache, &settings, &data}) {
        std::error_code error;
        fs::create_directories(folder->Path(), error);
        // Other users of the machine get no access.
        if (!error) fs::permissions(folder->Path(), fs::perms::owner_all, error);
        if (error) Log::Critical("can't create the folder ", folder->Path(), ": ", error.message());
    }
}

void SetStandard() {
    std::error_code error;
    auto program = fs::read_symlink("/proc/self/exe", error);
    // XDG_CACHE_HOME and XDG_CONFIG_HOME may name the same folder. So the cache gets a subfolder: otherwise,
    // each start would delete the settings too.
    Set(program.parent_path() / "content", UserPath("XDG_CACHE_HOME", "/.cache") + "/quarin/cache",
        UserPath("XDG_CONFIG_HOME", "/.config") + "/quarin", StandardDataPath());
}
std::string StandardDataPath() { return UserPath("XDG_DATA_HOME", "/.local/share") + "/quarin"; }

const Folder& Packaged() { return packaged; }
const Folder& Cache() { return cache; }
const Folder& Settings() { return settings; }
const Folder& Data() { return data; }

}  // namespace Folders
}  // namespace Platform
