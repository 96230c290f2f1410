#pragma once
#include <filesystem>
#include <string>

namespace Platform {

// A folder for the files of one run, with an unpredictable name. If a process was killed, its folder is
// deleted when the next one is created.
class TemporaryFolder {
public:
    // The folder's name begins with `name`. Throws if the folder can't be created.
    explicit TemporaryFolder(const std::string& name, const std::filesystem::path& parent = DefaultParent());
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    // The user's folder for temporary files, or /tmp if that doesn't exist.
    static std::filesystem::path DefaultParent();

    const std::filesystem::path& Path() const { return m_path; }

private:
    std::filesystem::path m_path;
    int m_lock;  // locked until the object is destroyed or the process ends
};

}  // namespace Platform
