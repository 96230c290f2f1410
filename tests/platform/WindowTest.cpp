#include "platform/Window.h"

#include <SDL2/SDL.h>
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"
#include "platform/render/Camera.h"
#include "platform/render/Device.h"
#include "support/ErrorLines.h"

using namespace Platform;

// Simulates a desktop that decides the size of windows itself.
static bool isTiled = false;
extern "C" SDL_Window* SDL_CreateWindow(const char* title, int x, int y, int width, int height,
                                        Uint32 flags) {
    static auto create = reinterpret_cast<decltype(&SDL_CreateWindow)>(dlsym(RTLD_NEXT, "SDL_CreateWindow"));
    return create(title, x, y, width, isTiled ? width : height, flags);
}

TEST(Window, KeepsTheAspectRatioIfTheDesktopChoosesTheSize) {
    isTiled = true;
    ASSERT_TRUE(Window::Open("test", 200, 100));
    EXPECT_EQ(Camera::screenSize, Vec2(200, 100));
    EXPECT_EQ(Window::GameArea(), (Rectangle{0, 50, 200, 100}));
    Window::Close();
}

TEST(Window, KeepsTheAspectRatioWhenResized) {
    ASSERT_TRUE(Window::Open("test", 200, 100));
    Device::Create(Device::Kind::OpenGL);
    SDL_SetWindowSize(Window::Handle(), 400, 300);
    EXPECT_EQ(Window::GameArea(), (Rectangle{0, 50, 400, 200}));
    EXPECT_EQ(Camera::screenSize, Vec2(200, 100));
    // Window coordinates start at the top left, those of the game at the bottom left.
    EXPECT_TRUE(Near(Window::ToScreen({0, 50}), Vec2(0, 100)));
    EXPECT_TRUE(Near(Window::ToScreen({400, 250}), Vec2(200, 0)));
    Window::Close();
}

TEST(Window, OpensWithoutADisplayOnlyOnRequest) {
    for (auto* name : {"SDL_VIDEODRIVER", "DISPLAY", "WAYLAND_DISPLAY", "XDG_RUNTIME_DIR"}) unsetenv(name);
    ExpectErrorLine("there is no screen");
    EXPECT_FALSE(Window::Open("test", 200, 100));
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    EXPECT_TRUE(Window::Open("test", 200, 100));
    Window::Close();
}

TEST(Window, PreallocatesTheShaderCache) {
    auto place = std::filesystem::path(testing::TempDir()) / ("shaders-" + std::to_string(getpid()));
    setenv("MESA_SHADER_CACHE_DIR", place.c_str(), 1);
    ASSERT_TRUE(Window::Open("test", 200, 100));
    struct stat list {};
    ASSERT_EQ(stat((place / "mesa_shader_cache" / "index").c_str(), &list), 0);
    EXPECT_GE(list.st_blocks * 512, list.st_size) << "a hole that is filled on a full disk ends the game";
    Window::Close();
    std::filesystem::remove_all(place);
}

TEST(Window, PausesWhileMinimised) {
    struct Ear : Component {
        std::string heard;
        void OnPause(bool paused) override { heard += paused ? "pause " : "go on "; }
        void Update() override { heard += "frame "; }
    };
    ASSERT_TRUE(Window::Open("test", 200, 100));
    auto ear = SceneObject::Create("ear")->Add<Ear>();
    SDL_Event minimised{};
    minimised.type = SDL_WINDOWEVENT;
    minimised.window.event = SDL_WINDOWEVENT_MINIMIZED;
    SDL_PushEvent(&minimised);
    FrameLoop::RunFrame();
    EXPECT_EQ(ear->heard, "pause go on frame ");
    Window::Close();
}
