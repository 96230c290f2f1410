#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Platform {

// Reads and writes the files of one folder by their names. Some names come from a server: those that could
// lead out of the folder are refused (empty names, "." and names with "/", "\" or "..").
class Folder {
public:
    explicit Folder(std::string path) : m_path(std::move(path)) {}

    const std::string& Path() const { return m_path; }
    std::string PathOf(std::string_view name) const;  // empty if the name is refused
    std::vector<std::string> Files() const;           // names, without those in subfolders
    bool Has(std::string_view name) const;
    bool Delete(std::string_view name) const;  // false if there was no such file, or it can't be deleted
    std::optional<std::string> Read(std::string_view name) const;  // empty if the file can't be read
    // Creates or replaces a file. The old file stays until the new one is completely on the disk, also if
    // writing fails. That is logged, and Write returns false.
    bool Write(std::string_view name, std::string_view bytes) const;

private:
    std::string m_path;
};

namespace Folders {
// The user's folder for one type of file, such as caches: the value of the environment variable, or, if it
// isn't set, the home folder with `underHome` ("/.cache") appended.
std::string UserPath(const char* variable, const char* underHome);

// Call Set or SetStandard before using the folders below. Both create missing folders, except `packaged`.
void Set(std::string packaged, std::string cache, std::string settings, std::string data);
void SetStandard();        // the usual folders of the user and of the installed program
const Folder& Packaged();  // files that came with the client; read-only
const Folder& Cache();     // downloads and logs stay, each start deletes all other files
const Folder& Settings();  // preferences
const Folder& Data();      // the players' progress, and the secrets that give access to it

std::string StandardDataPath();  // the path that SetStandard chooses for Data()
}  // namespace Folders

}  // namespace Platform
