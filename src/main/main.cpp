#include <malloc.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <optional>
#include <sstream>
#include <string_view>
#include <thread>

#include "config/local/GameConst.h"
#include "main/EntryScene.h"
#include "main/FakeStore.h"
#include "main/GameServer.h"
#include "main/Preview.h"
#include "main/RunScript.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Window.h"
#include "platform/canvas/Font.h"
#include "platform/render/Device.h"
#include "platform/render/DrawnFrames.h"
#include "platform/sound/Audio.h"
#include "platform/system/Files.h"
#include "platform/system/Format.h"
#include "platform/system/TemporaryFolder.h"
#include "platform/system/Workers.h"

using namespace Platform;
using namespace QuarinGame::GameConst;

namespace {

constexpr std::string_view usage =
#include "main/usage.inc"
    ;

constexpr int64_t wholeTutorial = 131071;  // --guide mask: one bit for each finished group of the tutorial

// The command line: each option with its value, which is empty for options without one. --drive runs a
// script; --show shows a window of the game's user interface, another prefab or a scene.
std::map<std::string, std::string> options;

// Accepts only options of the usage text.
bool ParseOptions(int count, char** words) {
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        size_t line = word.starts_with("--") ? usage.find("\n  " + word + " ") : usage.npos;
        bool isKnown = line != usage.npos;
        // In the usage text, a value follows after one space, and a description after several.
        size_t afterSpace = line + std::string_view("\n  ").size() + word.size() + 1;
        bool needsValue = isKnown && usage[afterSpace] != ' ';
        if (!isKnown || (needsValue && i + 1 == count)) {
            std::cerr << (isKnown ? "missing value after " : "unknown option ") << word << "\n\n";
            return false;
        }
        options[word] = needsValue ? words[++i] : "";
    }
    return true;
}

// Prints an error and returns false if a value is invalid.
bool ApplyOptions() {
    auto renderer = options["--renderer"], guide = options["--guide"], address = options["--server"],
         resources = options["--resources"];
    if (!renderer.empty() && renderer != "count" && renderer != "frames") {
        std::cerr << "--renderer must be count or frames, not " << renderer << "\n";
        return false;
    }
    if (!options["--drive"].empty() && !options["--shot"].empty()) {
        std::cerr << "--shot can't be used with --drive: use the script's command \"shot\"\n";
        return false;
    }
    // The server would store a --guide outside this range as progress, and then refuse the login for good.
    auto mask = ParseInteger(guide);
    if (!guide.empty() && (!mask || *mask < 0 || *mask > wholeTutorial)) {
        std::cerr << "--guide must be a number from 0 to " << wholeTutorial << ", not " << guide << "\n";
        return false;
    }
    return (address.empty() || SetServerIP(address)) && (resources.empty() || SetResourceServer(resources));
}

// Redirects the folders for settings, progress and caches to a temporary one, which is deleted at the end. So
// every script begins as a new player and leaves the user's own progress alone. Folders that the environment
// variables already name are used instead.
class TemporaryHome {
public:
    TemporaryHome() {
        for (auto* name : {"XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_DATA_HOME"}) {
            auto folder = m_folder.Path() / name;
            std::filesystem::create_directory(folder);
            setenv(name, folder.c_str(), /*overwrite=*/0);
        }
    }

private:
    TemporaryFolder m_folder{"quarin-drive-"};
};

int Play() {
    while (!FrameLoop::quitRequested) {
        FrameLoop::RunFrame();
        Window::Present();
    }
    return FrameLoop::exitCode;
}

// Like Play(), but for use after a script. Scripts stop the clock, so this advances it with each frame.
int PlayInManualTime() {
    using namespace std::chrono;
    constexpr microseconds frame(16'667);
    while (!FrameLoop::quitRequested) {
        auto start = steady_clock::now();
        Clock::Advance(duration<double>(frame).count());
        FrameLoop::RunFrame();
        Window::Present();
        std::this_thread::sleep_until(start + frame);
    }
    return FrameLoop::exitCode;
}

// A script's file becomes the standard input. If the client restarts itself, the new process inherits it, and
// continues with the line after the current command.
bool OpenScript(const std::string& file) {
    std::error_code error;
    if (std::filesystem::equivalent(file, "/dev/stdin", error)) return true;  // after a restart
    // A folder can be opened like an empty file.
    return !std::filesystem::is_directory(file, error) && std::freopen(file.c_str(), "r", stdin);
}
// With "-" the commands come from standard input, and an invalid one doesn't end the script.
int RunScriptFile(const std::string& file, GameServer* server) {
    bool isFile = file != "-";
    if (isFile && !OpenScript(file)) {
        std::cerr << "can't read " << file << "\n";
        return 1;
    }
    // Without a buffer, the lines after the current command stay unread, also for a new process.
    setvbuf(stdin, nullptr, _IONBF, 0);
    int result = 0;
    do result |= QuarinGame::RunScript(std::cin, std::cout, server);
    while (!isFile && std::cin && !FrameLoop::quitRequested);
    // A failed command ends a script file, so don't restart to continue it.
    if (isFile && result != 0) FrameLoop::restartRequested = false;
    return result;
}

// For scripts and previews: prints errors, but not the rest of the log.
void PrintErrors() {
    Log::enabled = true;
    Log::SetSink([](Log::Level level, const std::string& line) {
        if (level == Log::Level::Error) std::cerr << "error: " + line + "\n";
    });
}

// Prints the commands' output only if one fails.
int RunCommands(const std::string& commands) {
    std::istringstream lines(commands);
    std::ostringstream output;
    int result = QuarinGame::RunScript(lines, output);
    if (result != 0) std::cerr << output.str();
    return result;
}

// Runs a script that opens a window of the game. Draws nothing until it is open. Returns the exit code.
int OpenGameWindow(const std::string& window) {
    bool previous = std::exchange(drawsEachFrame, false);
    int exitCode = RunCommands("home\nopen " + window + "\nwait " + window);
    drawsEachFrame = previous;
    return exitCode;
}

class Client {
public:
    int Run(char** commandLine) {
        if (m_isOffscreen) {
            setenv("SDL_VIDEODRIVER", "offscreen", /*overwrite=*/0);
            setenv("ALSOFT_DRIVERS", "null", /*overwrite=*/0);  // a silent sound device
        }
        Log::enabled = options.contains("--log");
        if (!Log::enabled) setenv("ALSOFT_LOGLEVEL", "0", /*overwrite=*/0);
        try {
            if (m_isOffscreen || !m_windowToShow.empty()) m_home.emplace();
            StartServer();  // doesn't wait for the server: it gets ready while OpenDevices() runs
        } catch (const std::exception& error) {
            std::cerr << "can't start: " << error.what() << "\n";
            return 1;
        }
        if (!Log::enabled && (m_isOffscreen || !options["--show"].empty())) PrintErrors();
        if (!OpenDevices()) {
            if (!m_isOffscreen)
                std::cerr << "Without a screen, use --shot or --drive; --help explains them.\n";
            return 1;
        }
        if (m_server) m_server->UseForClient();  // waits until it is ready, then gives the client its address
        int result = RunGame();
        FrameLoop::Quit();
        Workers::Stop();
        CloseDevices();
        if (FrameLoop::restartRequested) Restart(commandLine);
        return result;
    }

private:
    // Whether --show names no window: a prefab or a scene is shown in place of the game, and needs no server.
    bool IsPreview() const { return !options["--show"].empty() && m_windowToShow.empty(); }
    // In test mode, the server accepts debug commands and FakeStore's receipts, and uses the client's clock.
    bool NeedsTestServer() const { return !options["--drive"].empty() || !m_windowToShow.empty(); }

    void StartServer() {
        if (!options["--server"].empty() || IsPreview()) return;
        std::vector<std::string> arguments;
        if (NeedsTestServer()) arguments.push_back("--test");
        auto guide = options["--guide"];
        if (guide.empty() && !m_windowToShow.empty()) guide = std::to_string(wholeTutorial);
        if (!guide.empty()) arguments.insert(arguments.end(), {"--guide", guide});
        m_server.emplace(arguments);
    }

    // The renderer "count" only counts draw calls. --drive and --shot draw only the pictures that they take,
    // unless --renderer is given: drawing each frame takes most of their time.
    bool OpenDevices() const {
        bool draws = options["--renderer"] != "count";
        drawsEachFrame = !m_isOffscreen || !options["--renderer"].empty();
        if (draws && !Window::Open("Quarin")) return false;
        AudioSource::OpenDevice();
        Folders::SetStandard();
        Window::SetIcon(Folders::Packaged().PathOf("icon.png"));
        Device::Create(draws ? Device::Kind::OpenGL : Device::Kind::Counting);
        return true;
    }
    static void CloseDevices() {
        AudioSource::CloseDevice();
        Device::Destroy();
        Window::Close();
    }

    // Replaces this process, without destroying m_home: the new process goes on with the same folders.
    void Restart(char** commandLine) {
        m_server.reset();
        execv("/proc/self/exe", commandLine);
        Log::Critical("the client can't restart");
    }

    int RunGame() {
        auto script = options["--drive"], shot = options["--shot"];
        StoreService::Use(std::make_unique<QuarinGame::FakeStore>(/*sells=*/NeedsTestServer()));
        if (IsPreview()) QuarinGame::Preview::ShowInsteadOfGame(options["--show"]);
        if (!QuarinGame::LoadEntryScene()) return 1;
        if (!m_windowToShow.empty() && OpenGameWindow(m_windowToShow) != 0) return 1;
        if (!shot.empty()) return RunCommands("run 1\nshot " + shot);  // after one second
        if (!script.empty()) return RunScriptFile(script, m_server ? &*m_server : nullptr);
        return m_windowToShow.empty() ? Play() : PlayInManualTime();
    }

    // The window of the game that --show names; empty if it names anything else or isn't given.
    const std::string m_windowToShow = QuarinGame::Preview::WindowName(options["--show"]);
    const bool m_isOffscreen = !options["--drive"].empty() || !options["--shot"].empty();
    std::optional<TemporaryHome> m_home;
    std::optional<GameServer> m_server;
};

}  // namespace

int main(int count, char** words) {
    // By default each worker thread gets a heap of its own, which keeps freed memory.
    mallopt(M_ARENA_MAX, 2);
    // Gives pictures mappings of their own, so that they leave no gaps in the heap.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    bool isValid = ParseOptions(count, words);
    if (!isValid || options.contains("--help")) {
        (isValid ? std::cout : std::cerr) << usage;
        return isValid ? 0 : 1;
    }
    if (!ApplyOptions()) return 1;
    if (!Font::Default() || !Font::Default(/*bold=*/true)) {
        std::cerr
            << "No usable font is installed. Install one with Latin and Chinese letters, such as Noto Sans "
               "CJK.\n";
        return 1;
    }
    return Client().Run(words);
}
