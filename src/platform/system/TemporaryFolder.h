#pragma once
#include <filesystem>
#include <string>

namespace Platform {

// For the files of one run; nobody else can foretell its name. What a process that was killed has left goes
// when the next one makes its own.
class TemporaryFolder {
public:
    // The name is what its own begins with. Throws when there is no room.
    explicit TemporaryFolder(const std::string& name, const std::filesystem::path& place = Place());
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    // Where they lie if nobody says otherwise: where the user wants it, if there is such a place.
    static std::filesystem::path Place();

    const std::filesystem::path& Path() const { return m_path; }

private:
    std::filesystem::path m_path;
    int m_held;  // locked, which ends with the process at the latest
};

}  // namespace Platform
