#include "platform/Window.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_image.h>
#include <fcntl.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/pointer/PointerEvent.h"
#include "platform/render/Camera.h"
#include "platform/sound/Audio.h"
#include "platform/system/Files.h"

namespace Platform {

namespace {

SDL_Window* window = nullptr;
SDL_GLContext context = nullptr;

// The size of the window in pixels.
Vec2 PixelSize() {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    return {width, height};
}
// The size of the window in points, the unit of SDL's mouse positions. On a high-density display, a point is
// several pixels wide.
Vec2 PointSize() {
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    return {width, height};
}

// Blocks while the window is minimised. Clock::Delta() of the next frame includes this time.
void SleepWhileMinimised() {
    AudioSource::PauseAll(true);
    FrameLoop::Pause(true);  // calls OnPause() on the components
    SDL_Event event;
    while (!FrameLoop::quitRequested && (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) &&
           SDL_WaitEvent(&event))
        if (event.type == SDL_QUIT) FrameLoop::quitRequested = true;
    FrameLoop::Pause(false);
    AudioSource::PauseAll(false);
}

bool IsFullScreen() { return SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN; }
void ToggleFullScreen() {
    SDL_SetWindowFullscreen(window, IsFullScreen() ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

// This environment variable tells the program after a restart that its window was full screen.
constexpr const char* fullScreenVariable = "QUARIN_FULL_SCREEN";

constexpr int mouseFinger = 0;  // PointerInput treats the mouse as the first finger

// PointerInput takes positions on the game's screen, in pixels from the bottom left. The size of this screen
// is always Camera::screenSize: the window shows it enlarged or reduced, in GameArea().
void HandleMouse(const SDL_Event& event) {
    static Vec2 mouse{0};  // its last position, since wheel events have none
    // SDL reports each touch as a mouse event too. Ignore those: HandleFinger handles touches.
    constexpr auto touch = SDL_TOUCH_MOUSEID;
    if (event.type == SDL_MOUSEWHEEL) {
        PointerInput::Wheel(mouse, {event.wheel.preciseX, event.wheel.preciseY});
    } else if (event.type == SDL_MOUSEMOTION) {
        if (event.motion.which != touch)
            PointerInput::Move(mouseFinger, mouse = Window::ToGameScreen({event.motion.x, event.motion.y}));
    } else if (event.button.which != touch) {
        mouse = Window::ToGameScreen({event.button.x, event.button.y});
        if (event.button.button != SDL_BUTTON_LEFT) return;
        if (event.type == SDL_MOUSEBUTTONDOWN)
            PointerInput::Down(mouseFinger, mouse);
        else
            PointerInput::Up(mouseFinger, mouse);
    }
}

void HandleFinger(const SDL_TouchFingerEvent& event) {
    // SDL's finger ids are arbitrary, but PointerInput numbers the fingers from 0: their index in this list.
    static std::vector<SDL_FingerID> fingers;
    constexpr SDL_FingerID unused = -1;  // in place of a finger that was lifted
    auto slot = std::find(fingers.begin(), fingers.end(), event.fingerId);
    if (slot == fingers.end()) {
        if (event.type != SDL_FINGERDOWN) return;
        slot = std::find(fingers.begin(), fingers.end(), unused);
        if (slot == fingers.end()) slot = fingers.insert(fingers.end(), event.fingerId);
        *slot = event.fingerId;
    }
    int finger = static_cast<int>(slot - fingers.begin());
    // SDL gives touch positions as fractions of the window's size.
    Vec2 position = Window::ToGameScreen(Vec2(event.x, event.y) * PointSize());
    if (event.type == SDL_FINGERDOWN) {
        PointerInput::Down(finger, position);
    } else if (event.type == SDL_FINGERMOTION) {
        PointerInput::Move(finger, position);
    } else {
        PointerInput::Up(finger, position);
        PointerInput::Leave(finger);
        *slot = unused;
    }
}

// Whether the key's letter isn't a Latin one, as on Russian and Greek keyboards.
bool IsNonLatinLetter(const SDL_Keysym& key) {
    constexpr int lastLatinLetter = 0x24F;
    return key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z && key.sym > lastLatinLetter;
}

void HandleKey(const SDL_KeyboardEvent& event) {
    auto key = event.keysym.sym;
    if (event.repeat && (key == SDLK_F11 || key == SDLK_ESCAPE)) return;  // ignore the repeats of a held key
    if ((event.keysym.mod & KMOD_CTRL) && IsNonLatinLetter(event.keysym)) {
        // Shortcuts such as Ctrl+C are where a US keyboard has them.
        key = SDLK_a + (event.keysym.scancode - SDL_SCANCODE_A);
        SDL_FlushEvent(SDL_TEXTINPUT);  // some layouts also send the letter as text
    }
    if (key == SDLK_F11)
        ToggleFullScreen();
    else
        PointerInput::Key(key, event.keysym.mod);  // PointerInput also handles the keyboard
}

void HandleEvent(const SDL_Event& event) {
    switch (event.type) {
        case SDL_QUIT:
            FrameLoop::quitRequested = true;
            break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) SleepWhileMinimised();
            // If another window gets the focus while a button is pressed, it also gets the button's release.
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) PointerInput::Cancel();
            // Removes the hover state when the pointer leaves the window.
            if (event.window.event == SDL_WINDOWEVENT_LEAVE) PointerInput::Leave(mouseFinger);
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
        case SDL_MOUSEMOTION:
        case SDL_MOUSEWHEEL:
            HandleMouse(event);
            break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            HandleFinger(event.tfinger);
            break;
        case SDL_TEXTINPUT:
            PointerInput::Type(event.text.text);
            break;
        case SDL_KEYDOWN:
            HandleKey(event.key);
            break;
    }
}

void HandleEvents() {
    SDL_Event event;
    // If a handler throws, Guarded logs the error and the next event is handled.
    while (window && SDL_PollEvent(&event)) Guarded("window", [&] { HandleEvent(event); });
}
const FrameStep handleEvents(FramePhase::Events, HandleEvents);  // calls it in each frame

}  // namespace

// Returns the size with which the window opens: enlarged on displays with more than 1080 lines, and reduced
// if the window and its frame wouldn't fit the display.
static Vec2 InitialSize(const Vec2& size) {
    SDL_Rect usable;
    if (SDL_GetDisplayUsableBounds(0, &usable) != 0) return size;
    float enlargement = std::max(1.0f, usable.h / 1080.0f);
    return glm::floor(size * std::min({enlargement, 0.95f * usable.w / size.x, 0.9f * usable.h / size.y}));
}

static bool TryOpen(int samples, const std::string& title, const Vec2& size) {
    SDL_GL_SetAttribute(SDL_GL_MULTISAMPLEBUFFERS, samples > 0);
    SDL_GL_SetAttribute(SDL_GL_MULTISAMPLESAMPLES, samples);
    window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                              static_cast<int>(size.x), static_cast<int>(size.y),
                              SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (window) context = SDL_GL_CreateContext(window);
    if (!context && window) SDL_DestroyWindow(std::exchange(window, nullptr));
    return context;
}

// SDL looks for a Wayland display first. Without XDG_RUNTIME_DIR, the Wayland library would print an error.
static bool InitVideo() {
    constexpr auto* name = "XDG_RUNTIME_DIR";
    bool isMissing = !getenv(name);
    if (isMissing) setenv(name, "/", /*overwrite=*/0);
    bool succeeded = SDL_Init(SDL_INIT_VIDEO) == 0;
    if (isMissing) unsetenv(name);
    return succeeded;
}

// Without a display, SDL chooses a driver that shows nothing. Fails in that case, unless SDL_VIDEODRIVER asks
// for such a driver, as in tests.
static bool CheckDisplay() {
    std::string_view driver = SDL_GetCurrentVideoDriver();
    if ((driver != "offscreen" && driver != "dummy") || SDL_getenv("SDL_VIDEODRIVER")) return true;
    SDL_SetError("no display");
    return false;
}

// The user's cache folder, for compiled shaders. It is read before main() runs, because main() can redirect
// XDG_CACHE_HOME to a temporary folder, where the shaders would be lost.
static const std::string usersCache = Folders::UserPath("XDG_CACHE_HOME", "/.cache");

// Mesa keeps the index of its shader cache in a sparse, memory-mapped file: if the disk is full, writing to
// it crashes the program. Allocate the whole file first, or disable the cache.
static void PreallocateShaderCache() {
    constexpr off_t size = 8 + 65536 * 20;  // the size that Mesa uses
    setenv("MESA_SHADER_CACHE_DIR", usersCache.c_str(), /*overwrite=*/0);
    auto folder = std::filesystem::path(getenv("MESA_SHADER_CACHE_DIR")) / "mesa_shader_cache";
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    int index = open((folder / "index").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    if (index < 0 || posix_fallocate(index, 0, size) != 0)
        setenv("MESA_SHADER_CACHE_DISABLE", "true", /*overwrite=*/0);
    if (index >= 0) close(index);
}

// If the connection to the display breaks, for example when the desktop's session ends, libX11 calls exit()
// in the middle of a frame. The destructors of global objects would crash then: end the process without them.
static void SkipDestructors() {
    if (window) _exit(EXIT_FAILURE);
}

bool Window::Open(const std::string& title, int width, int height) {
    [[maybe_unused]] static const int isRegistered = std::atexit(SkipDestructors);  // only once
    PreallocateShaderCache();
    // The input method shows the word that is being composed: the game's text fields can't.
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");
    // Lets the display turn off and the desktop lock itself, which SDL prevents by default.
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    if (InitVideo() && CheckDisplay()) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
        // Use 4x antialiasing where it is available. Offscreen, as in tests, it would only cost time.
        bool isOffscreen = SDL_GetCurrentVideoDriver() == std::string_view("offscreen");
        Vec2 size(width, height);
        if (!isOffscreen) size = InitialSize(size);
        if ((!isOffscreen && TryOpen(/*samples=*/4, title, size)) || TryOpen(/*samples=*/0, title, size)) {
            SDL_SetWindowMinimumSize(window, width / 4, height / 4);
            SDL_GL_SetSwapInterval(1);
            SDL_StopTextInput();  // until the player edits a text field
            // The game's screen keeps the requested aspect ratio, even if the desktop chose another for the
            // window. On large and high-density displays, it has more pixels than requested.
            float resolutionScale = std::max(1.0f, size.x / width) * PixelSize().x / PointSize().x;
            Camera::screenSize = glm::round(Vec2(width, height) * resolutionScale);
            if (getenv(fullScreenVariable)) ToggleFullScreen();
            return true;
        }
    }
    Log::Critical("can't open the window: ", SDL_GetError());
    Close();
    return false;
}

void Window::Close() {
    if (window && IsFullScreen())
        setenv(fullScreenVariable, "1", /*overwrite=*/1);
    else
        unsetenv(fullScreenVariable);
    if (context) SDL_GL_DeleteContext(std::exchange(context, nullptr));
    if (window) SDL_DestroyWindow(std::exchange(window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::SetIcon(const std::string& path) {
    auto* picture = window ? IMG_Load(path.c_str()) : nullptr;
    if (picture) SDL_SetWindowIcon(window, picture);
    SDL_FreeSurface(picture);
}

bool Window::IsOpen() { return window; }
SDL_Window* Window::SdlWindow() { return window; }

Rectangle Window::GameArea() {
    Vec2 pixels = PixelSize(), screen = Camera::screenSize;
    float scale = std::min(pixels.x / screen.x, pixels.y / screen.y);
    Vec2 size = glm::round(screen * scale), corner = glm::floor((pixels - size) * 0.5f);
    return {corner.x, corner.y, size.x, size.y};
}

Vec2 Window::ToGameScreen(const Vec2& point) {
    Vec2 pixels = PixelSize(), pixel = point * pixels / PointSize();
    pixel.y = pixels.y - pixel.y;  // SDL's y axis points down, that of the game's screen up
    auto area = GameArea();
    return (pixel - Vec2(area.x, area.y)) / Vec2(area.width, area.height) * Camera::screenSize;
}

void Window::SetTextInputArea(const Rectangle& area) {
    static Rectangle last;
    if (!window || std::exchange(last, area) == area) return;  // SDL_SetTextInputRect is slow
    // Converts from the game's screen, whose y axis points up, to the window's points, from the top left.
    auto game = GameArea();
    Vec2 scale = Vec2(game.width, game.height) / Camera::screenSize, pixels = PixelSize();
    Vec2 toPoints = PointSize() / pixels;
    Vec2 corner = Vec2(game.x, game.y) + Vec2(area.x, area.Top()) * scale;
    corner = Vec2(corner.x, pixels.y - corner.y) * toPoints;
    Vec2 size = Vec2(area.width, area.height) * scale * toPoints;
    SDL_Rect rect{static_cast<int>(corner.x), static_cast<int>(corner.y), static_cast<int>(size.x),
                  static_cast<int>(size.y)};
    SDL_SetTextInputRect(&rect);
}

void Window::Present() {
    using namespace std::chrono;
    static steady_clock::time_point last;
    SDL_GL_SwapWindow(window);
    // Vertical sync usually limits the frame rate, but not without a display, or if the display's rate is far
    // above the target. If a frame took less than 80 % of the target time, sleep for the rest of it.
    auto targetTime = duration<double>(1.0 / FrameLoop::targetFrameRate);
    if (!Clock::IsTimeManual() && steady_clock::now() - last < targetTime * 0.8)
        std::this_thread::sleep_until(last + duration_cast<steady_clock::duration>(targetTime));
    last = steady_clock::now();
}

}  // namespace Platform
