#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Platform {

// The client's folders. Files go by plain names: an empty one, ".", or one with "/", "\" or "..", is refused,
// since some names come from a server.
class Folder {
public:
    explicit Folder(std::string path) : m_path(std::move(path)) {}

    const std::string& Path() const { return m_path; }
    std::string PathOf(std::string_view name) const;  // empty for a refused name
    std::vector<std::string> Files() const;           // not those of its own folders
    bool Has(std::string_view name) const;
    bool Delete(std::string_view name) const;
    std::optional<std::string> Read(std::string_view name) const;
    // All or nothing: the old file stays until the new one is whole and on the disk.
    bool Write(std::string_view name, std::string_view bytes) const;

private:
    std::string m_path;
};

namespace Folders {
// Where the user keeps files of a kind: in the folder that the variable names, or in that one of his home.
std::string OfUser(const char* variable, const char* underHome);

// Call one of these two before any file is read. They create the missing folders.
void Set(std::string packaged, std::string persistent, std::string settings, std::string data);
void SetStandard();
const Folder& Packaged();    // what came with the client; read only
const Folder& Persistent();  // working files of one run
const Folder& Settings();    // preferences
const Folder& Data();        // the players' progress, and the secrets that give access to it

std::string StandardData();  // path of the user's own data folder
}  // namespace Folders

}  // namespace Platform
