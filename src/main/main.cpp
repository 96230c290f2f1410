#include "platform/FrameLoop.h"
#include "platform/Window.h"
#include "platform/render/Device.h"
#include "platform/system/Files.h"
#include "platform/system/Workers.h"

using namespace Platform;

int main() {
    if (!Window::Open("Quarin")) return 1;
    Folders::SetStandard();
    Device::Create(Device::Kind::OpenGL);
    while (!FrameLoop::quitRequested) FrameLoop::RunFrame();
    FrameLoop::Quit();
    Workers::Stop();
    Device::Destroy();
    Window::Close();
    return FrameLoop::exitCode;
}
