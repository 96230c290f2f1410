#include <cstdlib>
#include <fstream>
#include <iostream>
#include <optional>
#include <string_view>

#include "config/local/GameConst.h"
#include "main/Drive.h"
#include "main/GameServer.h"
#include "platform/FrameLoop.h"
#include "platform/Window.h"
#include "platform/render/Device.h"
#include "platform/system/Files.h"
#include "platform/system/Workers.h"

using namespace Platform;
using QuarinGame::GameConst::SetServerIP;

namespace {

// The value behind "--name"; empty when there is none.
std::string Option(int count, char** words, std::string_view name) {
    for (int i = 1; i + 1 < count; ++i)
        if (words[i] == name) return words[i + 1];
    return "";
}

int Play() {
    while (!FrameLoop::quitRequested) {
        FrameLoop::RunFrame();
        Window::Present();
    }
    return FrameLoop::exitCode;
}

// Plays the commands of a file, or with "-" those that come in.
int Drive(const std::string& file) {
    if (file == "-") return QuarinGame::Drive(std::cin, std::cout);
    std::ifstream commands(file);
    if (commands) return QuarinGame::Drive(commands, std::cout);
    std::cerr << "can't read " << file << "\n";
    return 1;
}

}  // namespace

int main(int count, char** words) {
    auto drive = Option(count, words, "--drive");
    if (!drive.empty()) {
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        setenv("ALSOFT_DRIVERS", "null", 0);
    }
    bool draws = Option(count, words, "--renderer") != "count";
    if (draws && !Window::Open("Quarin")) return 1;
    Folders::SetStandard();
    Device::Create(draws ? Device::Kind::OpenGL : Device::Kind::Counting);

    // Without another one we bring our own game server.
    std::optional<GameServer> server;
    std::string address = Option(count, words, "--server");
    if (address.empty()) address = server.emplace().Address();
    if (!address.empty() && !SetServerIP(address)) return 1;

    int result = drive.empty() ? Play() : Drive(drive);
    FrameLoop::Quit();
    Workers::Stop();
    Device::Destroy();
    Window::Close();
    return result;
}
