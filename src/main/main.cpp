#include <malloc.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <optional>
#include <sstream>
#include <string_view>

#include "config/local/GameConst.h"
#include "main/Drive.h"
#include "main/EntryScene.h"
#include "main/GameServer.h"
#include "main/Show.h"
#include "main/StandInStore.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Window.h"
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

// What the player said: each word with its value, which is empty for those that have none.
std::map<std::string, std::string> said;

// False for anything that is not in the usage text.
bool Read(int count, char** words) {
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        size_t line = word.starts_with("--") ? usage.find("\n  " + word + " ") : usage.npos;
        bool isKnown = line != usage.npos;
        bool wantsValue = isKnown && usage[line + word.size() + 4] != ' ';
        if (!isKnown || (wantsValue && i + 1 == count)) {
            std::cerr << word << (isKnown ? " wants a word behind it" : " means nothing here") << "\n\n";
            return false;
        }
        said[word] = wantsValue ? words[++i] : "";
    }
    return true;
}

// Where a driven client keeps its account and files, until it ends. Its clock runs ahead: the player's own
// are no place for that, and each drive begins as a new player. Folders that the caller names stay.
class OwnHome {
public:
    OwnHome() {
        for (auto* name : {"XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_DATA_HOME"}) {
            auto folder = m_folder.Path() / name;
            std::filesystem::create_directory(folder);
            setenv(name, folder.c_str(), 0);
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

// Plays the commands of a file, or with "-" those that come in, where a fault doesn't end the game.
int Drive(const std::string& file, GameServer* server) {
    if (file == "-") {
        int result = 0;
        while (std::cin && !FrameLoop::quitRequested)
            result |= QuarinGame::Drive(std::cin, std::cout, server);
        return result;
    }
    std::ifstream commands(file);
    if (commands) return QuarinGame::Drive(commands, std::cout, server);
    std::cerr << "can't read " << file << "\n";
    return 1;
}

// Saves what there is to see after a second.
int Shoot(const std::string& file) {
    std::istringstream commands("run 1\nshot " + file + "\n");
    std::ostringstream answers;
    int result = QuarinGame::Drive(commands, answers);
    if (result != 0) std::cerr << answers.str();
    return result;
}

// False, after a line that says why, for a value that won't do.
bool Heed() {
    auto renderer = said["--renderer"], guide = said["--guide"], address = said["--server"],
         resources = said["--resources"];
    if (!renderer.empty() && renderer != "count" && renderer != "shots") {
        std::cerr << "--renderer is count or shots, not " << renderer << "\n";
        return false;
    }
    // Any other would be stored as the player's progress, and keep him out for good.
    constexpr int64_t wholeTutorial = 131071;
    auto mask = ParseInteger(guide);
    if (!guide.empty() && (!mask || *mask < 0 || *mask > wholeTutorial)) {
        std::cerr << "--guide wants a number up to " << wholeTutorial << ", not " << guide << "\n";
        return false;
    }
    return (address.empty() || SetServerIP(address)) && (resources.empty() || SetResourceServer(resources));
}

// Without another one we bring our own.
void StartServer(std::optional<GameServer>& server) {
    if (!said["--server"].empty() || !said["--show"].empty()) return;
    std::vector<std::string> arguments;
    if (!said["--drive"].empty()) arguments.push_back("--test");
    if (!said["--guide"].empty()) arguments.insert(arguments.end(), {"--guide", said["--guide"]});
    server.emplace(arguments);
}

bool OpenDevices() {
    bool draws = said["--renderer"] != "count";
    drawsEachFrame = said["--renderer"] != "shots";
    if (draws && !Window::Open("Quarin")) return false;
    AudioSource::OpenDevice();
    Folders::SetStandard();
    Window::SetIcon(Folders::Packaged().PathOf("icon.png"));
    Device::Create(draws ? Device::Kind::OpenGL : Device::Kind::Counting);
    return true;
}
void CloseDevices() {
    AudioSource::CloseDevice();
    Device::Destroy();
    Window::Close();
}

// Until the player ends the game, or what drives it does.
int Run(GameServer* server) {
    auto drive = said["--drive"], shot = said["--shot"];
    StoreService::Use(std::make_unique<QuarinGame::StandInStore>(!drive.empty()));
    QuarinGame::Show(said["--show"]);
    if (!QuarinGame::EnterFirstScene()) return 1;
    return !shot.empty() ? Shoot(shot) : !drive.empty() ? Drive(drive, server) : Play();
}

}  // namespace

int main(int count, char** words) {
    // Each worker would have a heap of its own, and keep what was freed there.
    mallopt(M_ARENA_MAX, 2);
    // Pictures come and go, and would leave holes in it: each has a place of its own.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    bool isUnderstood = Read(count, words);
    if (!isUnderstood || said.contains("--help")) {
        (isUnderstood ? std::cout : std::cerr) << usage;
        return isUnderstood ? 0 : 1;
    }
    if (!Heed()) return 1;
    std::optional<OwnHome> home;
    bool isDriven = !said["--drive"].empty() || !said["--shot"].empty();
    if (isDriven) {
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        setenv("ALSOFT_DRIVERS", "null", 0);
        try {
            home.emplace();
        } catch (const std::exception& error) {
            std::cerr << "no place for what is kept: " << error.what() << "\n";
            return 1;
        }
    }
    // Only a developer reads its lines, and those of the sound library.
    Log::enabled = isDriven || !said["--show"].empty() || said.contains("--log");
    if (!Log::enabled) setenv("ALSOFT_LOGLEVEL", "0", 0);
    std::optional<GameServer> server;
    try {
        StartServer(server);  // it gets ready while our window opens
    } catch (const std::exception& error) {
        std::cerr << "no place for a game server of our own: " << error.what() << "\n";
        return 1;
    }
    if (!OpenDevices()) return 1;
    if (server) server->ServeClient();

    int result = Run(server ? &*server : nullptr);
    FrameLoop::Quit();
    Workers::Stop();
    CloseDevices();
    if (!FrameLoop::startsAnew) return result;
    server.reset();
    execv("/proc/self/exe", words);
    Log::Fatal("the client can't start anew");
    return 1;
}
