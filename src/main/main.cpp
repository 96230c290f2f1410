#include "platform/FrameLoop.h"
#include "platform/Window.h"
#include "platform/render/Device.h"

using namespace Platform;

int main() {
    if (!Window::Open("Quarin")) return 1;
    Device::Create(Device::Kind::OpenGL);
    while (!FrameLoop::quitRequested) {
        FrameLoop::RunFrame();
        Window::Present();
    }
    FrameLoop::Quit();
    Device::Destroy();
    Window::Close();
    return FrameLoop::exitCode;
}
