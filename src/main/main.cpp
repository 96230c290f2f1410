#include <optional>
#include <string_view>

#include "config/local/GameConst.h"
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

}  // namespace

int main(int count, char** words) {
    if (!Window::Open("Quarin")) return 1;
    Folders::SetStandard();
    Device::Create(Device::Kind::OpenGL);

    // Without another one we bring our own game server.
    std::optional<GameServer> server;
    std::string address = Option(count, words, "--server");
    if (address.empty()) address = server.emplace().Address();
    if (!address.empty() && !SetServerIP(address)) return 1;

    while (!FrameLoop::quitRequested) {
        FrameLoop::RunFrame();
        Window::Present();
    }
    FrameLoop::Quit();
    Workers::Stop();
    Device::Destroy();
    Window::Close();
    return FrameLoop::exitCode;
}
