#pragma once
#include <unistd.h>

#include <filesystem>
#include <string>

#include "platform/system/Files.h"

// Uses the packed content, and folders for the files of one test, which are deleted afterwards.
class TestFolders {
public:
    TestFolders() {
        for (auto name : {"work", "settings"}) std::filesystem::create_directories(m_folder / name);
        auto program = std::filesystem::read_symlink("/proc/self/exe");
        Platform::Folders::Set(program.replace_filename("content"), m_folder / "work", m_folder / "settings",
                               m_folder / "data");
    }
    ~TestFolders() { std::filesystem::remove_all(m_folder); }
    TestFolders(const TestFolders&) = delete;
    TestFolders& operator=(const TestFolders&) = delete;

    static std::filesystem::path OfThisProcess() {
        return std::filesystem::temp_directory_path() / ("test-" + std::to_string(getpid()));
    }

private:
    const std::filesystem::path m_folder = OfThisProcess();
};
