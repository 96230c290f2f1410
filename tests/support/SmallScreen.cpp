#include "support/SmallScreen.h"

#include <GLES3/gl3.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "events/ShaderEvent.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Window.h"

using namespace Platform;

// Tests use this screen to check pixels, or to count draw calls.
SmallScreen::SmallScreen(int width, int height, bool draws) {
    Clock::UseManualTime(0);
    if (draws) {
        EXPECT_TRUE(Window::Open("test", width, height));
    }
    // The counting device records draw calls, but draws nothing.
    Device::Create(draws ? Device::Kind::OpenGL : Device::Kind::Counting);
    Camera::screenSize = {width, height};
    // Load all shaders. CONTENT is the folder with the sources of the game's assets.
    for (auto& entry : std::filesystem::directory_iterator(CONTENT "/bundles/shader")) {
        std::ifstream file(entry.path());
        Shader::Register(Shader::Read(entry.path().filename(), {std::istreambuf_iterator<char>(file), {}}));
    }
    EngineCore::EngineCoreEvents::ShaderEvent::GetShaderByName =
        Bind([](const std::string& name) { return Shader::Find(name); });
}
SmallScreen::~SmallScreen() {
    FrameLoop::Quit();
    Device::Destroy();
    Window::Close();
}

void SmallScreen::RunFrames(int count, float secondsPerFrame) {
    for (int i = 0; i < count; ++i) {
        Clock::Advance(secondsPerFrame);
        FrameLoop::RunFrame();
    }
    m_pixels = Device::Get().Read();  // empty with the counting device
    if (!m_pixels.bytes.empty()) {
        EXPECT_EQ(glGetError(), 0) << "OpenGL must not report an error";
    }
}
// Returns the pixel's red, green and blue, from 0 to 255. (0, 0) is at the bottom left.
std::vector<int> SmallScreen::At(const Pixels& pixels, int x, int y) {
    auto* bytes = &pixels.bytes[(y * pixels.width + x) * 4];
    return {bytes[0], bytes[1], bytes[2]};
}
Pixels SmallScreen::Read(RenderTexture& texture) {
    Device::Get().SetTarget(&texture);
    return Device::Get().Read();
}
