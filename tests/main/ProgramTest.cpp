// The program itself, started as a process.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "engine/kernel/SysConf.h"
#include "engine/resources/BundlemapParser.h"
#include "platform/system/Digest.h"
#include "platform/system/Files.h"
#include "platform/system/TemporaryFolder.h"
#include "support/ScriptedServer.h"
#include "support/ShellWord.h"
#include "support/Zip.h"

namespace {

// Runs a script from standard input without drawing anything.
const std::string runScript = "--renderer count --drive -";

// Runs a program of the build folder until it exits. Passes the script commands to its standard input.
struct ProgramRun {
    explicit ProgramRun(const std::string& arguments, const char* name = "quarin",
                        const std::string& commands = "quit") {
        auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename(name).string();
        auto command =
            "echo " + ShellWord(commands) + " | timeout 60 " + ShellWord(program) + " " + arguments + " 2>&1";
        auto* pipe = popen(command.c_str(), "r");
        for (int character; (character = std::fgetc(pipe)) != EOF;) output += static_cast<char>(character);
        exitCode = WEXITSTATUS(pclose(pipe));
    }
    std::string output;
    int exitCode = -1;
};

TEST(Program, PrintsItsUsage) {
    for (auto& [arguments, exitCode] :
         std::vector<std::pair<const char*, int>>{{"--help", 0},
                                                  {"--unknown", 1},
                                                  {"help", 1},
                                                  {"--log --server", 1},        // The value is missing.
                                                  {"--log --show a --", 1}}) {  // "--" isn't an option.
        ProgramRun run(arguments);
        EXPECT_EQ(run.exitCode, exitCode) << arguments;
        EXPECT_NE(run.output.find("  --server URL "), std::string::npos) << arguments;
        EXPECT_EQ(run.output.find("R\""), std::string::npos)
            << "the program must print only the content of the string literal in usage.inc";
    }
}

TEST(Program, RefusesInvalidValues) {
    // The largest valid value of --guide is 131071.
    for (auto& [option, value] :
         {std::pair{"--guide", "all"}, {"--guide", "131072"}, {"--renderer", "unknown"}}) {
        ProgramRun run(std::string(option) + " " + value);
        EXPECT_EQ(run.exitCode, 1) << option << " " << value;
        // The program prints, for example, "--renderer must be count or frames, not unknown".
        EXPECT_NE(run.output.find(std::string("not ") + value), std::string::npos) << run.output;
    }
    // With --attached, the server quits at the end of its input. Without it, a server that accepts an invalid
    // value would keep the test waiting.
    for (auto* arguments : {"--guide 131072", "--port abc", "--port 70000"})
        EXPECT_EQ(ProgramRun("--attached " + std::string(arguments), "server").exitCode, 2) << arguments;
}

TEST(Program, FailsWithAMessageIfNoFontIsInstalled) {
    auto config = testing::TempDir() + "fonts" + std::to_string(getpid()) + ".conf";
    std::ofstream(config) << "<fontconfig/>";  // names no font folders
    setenv("FONTCONFIG_FILE", config.c_str(), 1);
    ProgramRun run(runScript);
    unsetenv("FONTCONFIG_FILE");
    std::filesystem::remove(config);
    EXPECT_EQ(run.exitCode, 1);
    EXPECT_NE(run.output.find("No usable font is installed"), std::string::npos) << run.output;
}

TEST(Program, ShowsWindowsWithSampleContent) {
    for (auto* name : {"UI_bag_1", "UI_bag_1.prefab"}) {
        // Fails if the window doesn't show this text.
        const std::string script = "text UI_bag_1 detail:Image[prop.lost_parcel]\nquit";
        ProgramRun run(runScript + " --show " + name, "quarin", script);
        EXPECT_EQ(run.exitCode, 0) << name << run.output;
        EXPECT_EQ(std::count(run.output.begin(), run.output.end(), '\n'), 2)
            << "must print the text and ok, without the log\n"
            << run.output;
    }
}

TEST(Program, WarnsOnceWithoutASoundDevice) {
    // The driver "null" is a silent device. The driver "none" doesn't exist.
    for (auto& [driver, warns] : {std::pair{"null", false}, {"none", true}}) {
        setenv("ALSOFT_DRIVERS", driver, 1);
        ProgramRun run("--log " + runScript);
        EXPECT_EQ(run.exitCode, 0);
        auto warning = run.output.find("no sound device");
        EXPECT_EQ(warning != std::string::npos, warns) << run.output;
        EXPECT_EQ(run.output.find("no sound device", warning + 1), std::string::npos)
            << "the warning must appear only once";
    }
}

std::string ReadPackagedFile(const std::string& name) {
    Platform::Folder folder(std::filesystem::read_symlink("/proc/self/exe").replace_filename("content"));
    return folder.Read(name).value();
}
EngineCore::BundleInfoMap ReadPackagedMap() {
    EngineCore::BundlemapParser parser;
    parser.Read(ReadPackagedFile(EngineCore::SysConf::BUNDLEMAP_FILE),
                [](const std::string& error) { ADD_FAILURE() << error; });
    return parser.bundlemap;
}

// Starts the program with a resource server that has this bundle map and one changed file. Accepts the
// download, and runs the commands. The first one should be "run 60": the program restarts when it has
// downloaded the file, which ends this command.
ProgramRun DownloadAndRun(const EngineCore::BundleInfoMap& map, const std::string& changedFile,
                          const std::string& commands, bool usesScriptFile = false) {
    ScriptedServer server([&](const ScriptedServer::Request& request) {
        bool isMap = request.head.find(EngineCore::SysConf::BUNDLEMAP_FILE_SERVER) != request.head.npos;
        return ScriptedServer::MakeResponse(/*headers=*/"", isMap ? map.ToString() : changedFile);
    });
    auto script = "wait UI_popup_0\ntap UI_popup_0 Panel_use:one:btn0\n" + commands;
    auto resources = " --resources " + server.Address();
    if (!usesScriptFile) return ProgramRun(runScript + resources, "quarin", script);
    Platform::TemporaryFolder folder("script-");
    auto file = folder.Path() / "update.drive";
    std::ofstream(file) << script;
    return ProgramRun("--renderer count --drive " + ShellWord(file) + resources);
}

// The resource server has the login window in a bundle with a new name. After the download, the program must
// restart with it, and continue the script.
TEST(Program, RestartsWithDownloadedFiles) {
    const std::string oldName = "UI_login_1.bundle", newName = "new_login.bundle";
    auto map = ReadPackagedMap();
    for (auto& file : map.Files)
        if (file.Name == oldName) file.Name = newName;
    for (auto& bundle : map.Bundles)
        if (bundle.Name == oldName) bundle.Name = newName;
    for (bool usesScriptFile : {false, true}) {
        auto run =
            DownloadAndRun(map, ReadPackagedFile(oldName), "run 60\nwait UI_login_1\ncache", usesScriptFile);
        EXPECT_EQ(run.exitCode, 0);
        // The command "cache" prints the loaded bundles.
        EXPECT_NE(run.output.find(newName), std::string::npos) << run.output;
    }
}

// A failed command ends a script file. So the program must not restart to continue it.
TEST(Program, DoesNotRestartAfterAFailedCommandOfAScriptFile) {
    auto map = ReadPackagedMap();
    const std::string changedFile = Zip({{"contents.json", "{}"}});
    for (auto& file : map.Files)
        if (file.Name == "UI_login_1.bundle") {
            file.Size = static_cast<int32_t>(changedFile.size());
            file.MD5 = Platform::Md5Hex(changedFile);
        }
    // The end of the download interrupts "wait".
    auto run = DownloadAndRun(map, changedFile, "wait UI_unknown 60\nrun 1", /*usesScriptFile=*/true);
    EXPECT_EQ(run.exitCode, 1) << run.output;
}

// The downloaded bundle with the tables is broken, so the program restarts again, with its packaged files. It
// must then open the login screen. If it offered the same download again, players would never get there.
TEST(Program, DoesNotRepeatABrokenDownload) {
    const std::string brokenBundle = "no archive";
    auto map = ReadPackagedMap();
    for (auto& file : map.Files)
        if (file.Name == "confdata.bundle") {
            file.Size = static_cast<int32_t>(brokenBundle.size());
            file.MD5 = Platform::Md5Hex(brokenBundle);
        }
    // The second restart ends the second "run 60".
    auto run = DownloadAndRun(map, brokenBundle, "run 60\nrun 60\nwait UI_login_1");
    EXPECT_EQ(run.exitCode, 0) << run.output;
}

// The dialog that offers updates is missing in the downloaded bundle. The program must restart again, with
// its packaged files. Otherwise, the player could never get an update that repairs the dialog.
TEST(Program, DoesNotKeepADownloadThatPreventsUpdates) {
    const auto bundleWithoutDialog = Zip({{"contents.json", "{}"}});
    auto map = ReadPackagedMap();
    for (auto& file : map.Files)
        if (file.Name == "UI_popup_0.bundle") {
            file.Size = static_cast<int32_t>(bundleWithoutDialog.size());
            file.MD5 = Platform::Md5Hex(bundleWithoutDialog);
        }
    // The second restart ends the second "run 60".
    auto run = DownloadAndRun(map, bundleWithoutDialog,
                              "run 60\nrun 60\nwait UI_login_1\nopen UI_popup_0\nwait UI_popup_0");
    EXPECT_EQ(run.exitCode, 0) << run.output;
}

// Some desktops use one folder for settings, progress and caches. Each start deletes old files of the cache,
// but must keep the others.
TEST(Program, KeepsFilesThatShareItsCacheFolder) {
    auto sharedFolder = std::filesystem::path(testing::TempDir()) / ("shared-" + std::to_string(getpid()));
    for (auto* name : {"XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_DATA_HOME"})
        setenv(name, sharedFolder.c_str(), 1);
    std::filesystem::create_directories(sharedFolder / "quarin");
    std::ofstream(sharedFolder / "quarin" / "preferences.json") << R"({"E_ENABLE_MUSIC":0})";
    for (auto* start : {"first start", "second start"}) {
        EXPECT_EQ(ProgramRun(runScript).exitCode, 0) << start;
        std::string stored;
        std::getline(std::ifstream(sharedFolder / "quarin" / "preferences.json"), stored);
        EXPECT_NE(stored.find(R"("E_ENABLE_MUSIC":0)"), stored.npos) << start;
        EXPECT_TRUE(std::filesystem::exists(sharedFolder / "quarin" / "players.db")) << start;
    }
    std::filesystem::remove_all(sharedFolder);
}

TEST(Program, RunsWithoutAValidTemporaryFolder) {
    setenv("TMPDIR", "/nowhere", 1);
    ProgramRun run(runScript);
    unsetenv("TMPDIR");
    EXPECT_EQ(run.exitCode, 0) << run.output;
    EXPECT_EQ(run.output.find("the game server did not start"), std::string::npos) << run.output;
}

}  // namespace
