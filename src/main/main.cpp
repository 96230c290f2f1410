#include <GLES3/gl3.h>

#include <chrono>
#include <thread>

#include "platform/FrameLoop.h"
#include "platform/Window.h"

using namespace Platform;

int main() {
    if (!Window::Open("Quarin")) return 1;
    while (!FrameLoop::quitRequested) {
        FrameLoop::RunFrame();
        Vec2 size = Window::PixelSize();
        glViewport(0, 0, static_cast<int>(size.x), static_cast<int>(size.y));
        glClearColor(0.13f, 0.10f, 0.08f, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        Window::Present();
    }
    FrameLoop::Quit();
    Window::Close();
    return FrameLoop::exitCode;
}
