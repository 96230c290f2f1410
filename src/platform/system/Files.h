#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Platform {

// A folder of the client. Files are accessed by plain names. Since some names come from a server, empty
// names, "." and names with "/", "\" or ".." are refused.
class Folder {
public:
    explicit Folder(std::string path) : m_path(std::move(path)) {}

    const std::string& Path() const { return m_path; }
    std::string PathOf(std::string_view name) const;  // empty if the name is refused
    std::vector<std::string> Files() const;           // without those in subfolders
    bool Has(std::string_view name) const;
    bool Delete(std::string_view name) const;
    std::optional<std::string> Read(std::string_view name) const;
    // Replaces the file as a whole: the old one stays until the new one is completely on the disk.
    bool Write(std::string_view name, std::string_view bytes) const;

private:
    std::string m_path;
};

namespace Folders {
// The folder in which the user keeps a type of file: the value of the environment variable, or else
// a folder below the home folder.
std::string OfUser(const char* variable, const char* underHome);

// Call one of these two before reading any file. They create missing folders.
void Set(std::string packaged, std::string persistent, std::string settings, std::string data);
void SetStandard();
const Folder& Packaged();    // files that came with the client; read-only
const Folder& Persistent();  // working files and downloaded assets
const Folder& Settings();    // preferences
const Folder& Data();        // the players' progress, and the secrets that give access to it

std::string StandardData();  // path of the user's own data folder
}  // namespace Folders

}  // namespace Platform
