// The program itself, started as a process.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

#include "support/ShellWord.h"

namespace {

struct Session {
    explicit Session(const std::string& words, const char* name = "quarin",
                     const std::string& commands = "quit") {
        auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename(name).string();
        auto command =
            "echo " + ShellWord(commands) + " | timeout 60 " + ShellWord(program) + " " + words + " 2>&1";
        auto* pipe = popen(command.c_str(), "r");
        for (int letter; (letter = std::fgetc(pipe)) != EOF;) said += static_cast<char>(letter);
        exitCode = WEXITSTATUS(pclose(pipe));
    }
    std::string said;
    int exitCode = -1;
};

TEST(Program, PrintsItsUsage) {
    for (auto& [words, exitCode] : std::vector<std::pair<const char*, int>>{
             {"--help", 0}, {"--dance", 1}, {"help", 1}, {"--log --server", 1}, {"--log --show a --", 1}}) {
        Session run(words);
        EXPECT_EQ(run.exitCode, exitCode) << words;
        EXPECT_NE(run.said.find("  --server URL "), run.said.npos) << words;
        EXPECT_EQ(run.said.find("R\""), run.said.npos);
    }
}

TEST(Program, RefusesInvalidValues) {
    for (auto* words : {"--guide all", "--guide 131072", "--renderer paper"}) {
        Session run(words);
        EXPECT_EQ(run.exitCode, 1) << words;
        EXPECT_NE(run.said.find("not " + std::string(words).substr(std::string(words).find(' ') + 1)),
                  run.said.npos)
            << run.said;
    }
    for (auto* words : {"--guide 131072", "--port abc", "--port 70000"})
        EXPECT_EQ(Session("--attached " + std::string(words), "server").exitCode, 2) << words;
}

TEST(Program, FailsWithAMessageIfNoFontIsInstalled) {
    auto config = testing::TempDir() + "fonts" + std::to_string(getpid()) + ".conf";
    std::ofstream(config) << "<fontconfig/>";
    setenv("FONTCONFIG_FILE", config.c_str(), 1);
    Session run("--renderer count --drive -");
    unsetenv("FONTCONFIG_FILE");
    std::filesystem::remove(config);
    EXPECT_EQ(run.exitCode, 1);
    EXPECT_NE(run.said.find("No usable font is installed"), run.said.npos) << run.said;
}

TEST(Program, ShowsWindowsWithTheirContent) {
    for (auto* name : {"UI_bag_1", "UI_bag_1.prefab"}) {
        Session run("--renderer count --drive - --show " + std::string(name), "quarin",
                    "text UI_bag_1 detail:Image:title\nquit");
        EXPECT_EQ(run.exitCode, 0) << name;
        EXPECT_NE(run.said.find("\nLost Parcel\n"), run.said.npos) << name << run.said;
    }
}

TEST(Program, WarnsOnceWithoutASoundDevice) {
    for (auto& [drivers, lines] : {std::pair{"null", 0}, {"none", 1}}) {
        setenv("ALSOFT_DRIVERS", drivers, 1);
        Session run("--renderer count --drive -");
        EXPECT_EQ(run.exitCode, 0);
        auto silent = run.said.find("no sound device");
        EXPECT_EQ(silent != run.said.npos, lines == 1) << run.said;
        EXPECT_EQ(run.said.find("no sound device", silent + 1), run.said.npos);
    }
}

// Some desktops use one folder for settings, progress and caches.
TEST(Program, KeepsFilesThatShareItsCacheFolder) {
    auto place = std::filesystem::path(testing::TempDir()) / ("one-place-" + std::to_string(getpid()));
    for (auto* name : {"XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_DATA_HOME"}) setenv(name, place.c_str(), 1);
    std::filesystem::create_directories(place / "quarin");
    std::ofstream(place / "quarin" / "preferences.json") << R"({"E_ENABLE_MUSIC":0})";
    for (auto* start : {"first", "second"}) {
        EXPECT_EQ(Session("--renderer count --drive -").exitCode, 0) << start;
        std::string stored;
        std::getline(std::ifstream(place / "quarin" / "preferences.json"), stored);
        EXPECT_NE(stored.find(R"("E_ENABLE_MUSIC":0)"), stored.npos) << start;
        EXPECT_TRUE(std::filesystem::exists(place / "quarin" / "players.db")) << start;
    }
    std::filesystem::remove_all(place);
}

TEST(Program, RunsWithoutAValidTemporaryFolder) {
    setenv("TMPDIR", "/nowhere", 1);
    Session run("--renderer count --drive -");
    unsetenv("TMPDIR");
    EXPECT_EQ(run.exitCode, 0) << run.said;
    EXPECT_EQ(run.said.find("did not start"), run.said.npos) << run.said;
}

}  // namespace
