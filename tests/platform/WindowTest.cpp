#include "platform/Window.h"

#include <SDL2/SDL.h>
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"
#include "platform/pointer/Gestures.h"
#include "platform/pointer/PointerEvent.h"
#include "platform/render/Camera.h"
#include "platform/render/Device.h"
#include "support/ErrorLines.h"

using namespace Platform;

// If true, the function below simulates a tiling desktop, which ignores the requested size: each window
// becomes a square.
static bool isTiled = false;
// Replaces SDL's function of this name.
extern "C" SDL_Window* SDL_CreateWindow(const char* title, int x, int y, int width, int height,
                                        Uint32 flags) {
    static auto original =
        reinterpret_cast<decltype(&SDL_CreateWindow)>(dlsym(RTLD_NEXT, "SDL_CreateWindow"));
    return original(title, x, y, width, isTiled ? width : height, flags);
}

TEST(Window, KeepsTheAspectRatioIfTheDesktopChoosesTheSize) {
    isTiled = true;
    ASSERT_TRUE(Window::Open("test", 200, 100));
    EXPECT_EQ(Camera::screenSize, Vec2(200, 100));
    EXPECT_EQ(Window::GameArea(), (Rectangle{0, 50, 200, 100}))
        << "the game must be centred in the square window";
    Window::Close();
}

TEST(Window, KeepsTheAspectRatioWhenResized) {
    ASSERT_TRUE(Window::Open("test", 200, 100));
    Device::Create(Device::Kind::OpenGL);
    SDL_SetWindowSize(Window::SdlWindow(), 400, 300);
    EXPECT_EQ(Window::GameArea(), (Rectangle{0, 50, 400, 200}));
    EXPECT_EQ(Camera::screenSize, Vec2(200, 100))
        << "the game's screen must keep its size: the window shows it enlarged";
    // Window coordinates start at the top left, those of the game's screen at the bottom left.
    EXPECT_TRUE(Near(Window::ToGameScreen({0, 50}), Vec2(0, 100)));
    EXPECT_TRUE(Near(Window::ToGameScreen({400, 250}), Vec2(200, 0)));
    Window::Close();
}

TEST(Window, OpensWithoutADisplayOnlyOnRequest) {
    for (auto* name : {"SDL_VIDEODRIVER", "DISPLAY", "WAYLAND_DISPLAY", "XDG_RUNTIME_DIR"}) unsetenv(name);
    ExpectErrorLine("no display");
    EXPECT_FALSE(Window::Open("test", 200, 100));
    setenv("SDL_VIDEODRIVER", "offscreen", /*overwrite=*/1);
    EXPECT_TRUE(Window::Open("test", 200, 100));
    Window::Close();
}

TEST(Window, EndsWithoutACrashIfTheDisplayIsLost) {
    EXPECT_EXIT(
        {
            static struct GlobalObject {
                ~GlobalObject() { abort(); }
            } object;
            Window::Open("test", 200, 100);
            exit(1);  // libX11 calls this in the middle of a frame
        },
        testing::ExitedWithCode(1), "")
        << "destructors of global objects must not run";
}

TEST(Window, PreallocatesTheShaderCache) {
    auto folder = std::filesystem::path(testing::TempDir()) / ("shaders-" + std::to_string(getpid()));
    setenv("MESA_SHADER_CACHE_DIR", folder.c_str(), /*overwrite=*/1);
    ASSERT_TRUE(Window::Open("test", 200, 100));
    struct stat index {};
    ASSERT_EQ(stat((folder / "mesa_shader_cache" / "index").c_str(), &index), 0);
    constexpr int blockSize = 512;  // the unit of st_blocks
    EXPECT_GE(index.st_blocks * blockSize, index.st_size)
        << "the file must not be sparse: writing to it on a full disk would crash the game";
    Window::Close();
    std::filesystem::remove_all(folder);
}

TEST(Window, PausesWhileMinimised) {
    struct PauseRecorder : Component {
        std::string log;
        void OnPause(bool paused) override { log += paused ? "pause " : "resume "; }
        void Update() override { log += "frame "; }
    };
    ASSERT_TRUE(Window::Open("test", 200, 100));
    auto recorder = SceneObject::Create("object")->Add<PauseRecorder>();
    SDL_Event minimised{};
    minimised.type = SDL_WINDOWEVENT;
    minimised.window.event = SDL_WINDOWEVENT_MINIMIZED;
    SDL_PushEvent(&minimised);  // only the event: the window isn't minimised, so the pause ends at once
    FrameLoop::RunFrame();
    EXPECT_EQ(recorder->log, "pause resume frame ");
    Window::Close();
}

TEST(Window, LosingTheFocusEndsADrag) {
    ASSERT_TRUE(Window::Open("test", 200, 100));
    auto gestures = SceneObject::Create("object")->Add<GestureRecogniser>();
    int swipes = 0;
    gestures->onSwipe = Bind([&](const Gesture&) { ++swipes; });
    PointerInput::Down(0, {50, 50});
    PointerInput::Move(0, {80, 50});
    FrameLoop::RunFrame();
    EXPECT_EQ(swipes, 1);
    SDL_Event focusLost{};
    focusLost.type = SDL_WINDOWEVENT;
    focusLost.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
    SDL_PushEvent(&focusLost);
    FrameLoop::RunFrame();
    PointerInput::Move(0, {110, 50});  // another window got the release
    FrameLoop::RunFrame();
    EXPECT_EQ(swipes, 1);
    Window::Close();
}

// The program restarts itself after an update. The new process inherits the environment.
TEST(Window, StaysFullScreenWhenTheProgramRestarts) {
    SDL_Event toggle{};
    toggle.type = SDL_KEYDOWN;
    toggle.key.keysym.sym = SDLK_F11;
    for (bool isFullScreen : {true, false}) {
        ASSERT_TRUE(Window::Open("test", 200, 100));
        SDL_PushEvent(&toggle);
        FrameLoop::RunFrame();
        Window::Close();
        ASSERT_TRUE(Window::Open("test", 200, 100));
        EXPECT_EQ((SDL_GetWindowFlags(Window::SdlWindow()) & SDL_WINDOW_FULLSCREEN) != 0, isFullScreen);
        Window::Close();
    }
}

TEST(Window, ShortcutsWorkOnKeyboardsWithoutLatinLetters) {
    struct KeyRecorder : Component, TextInputHandler {
        std::string log;
        void OnKey(int key, int modifiers) override { log += static_cast<char>(key); }
        void OnTextInput(const std::string& text) override { log += text; }
    };
    ASSERT_TRUE(Window::Open("test", 200, 100));
    auto object = SceneObject::Create("object");
    auto recorder = object->Add<KeyRecorder>();
    object->Add<EventSystem>()->Select(object.Get());
    SDL_Event key{}, text{};
    key.type = SDL_KEYDOWN;
    key.key.keysym = {.scancode = SDL_SCANCODE_C, .sym = 0x441 /* a Russian letter */, .mod = KMOD_LCTRL};
    text.type = SDL_TEXTINPUT;
    SDL_strlcpy(text.text.text, "с", sizeof text.text.text);
    SDL_PushEvent(&key);
    SDL_PushEvent(&text);
    FrameLoop::RunFrame();
    EXPECT_EQ(recorder->log, "c") << "the Latin letter of the key, and no text";
    Window::Close();
}
