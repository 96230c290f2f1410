#include "platform/Window.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/pointer/PointerEvent.h"
#include "platform/render/Camera.h"
#include "platform/sound/Audio.h"

namespace Platform {

namespace {

SDL_Window* window = nullptr;
SDL_GLContext context = nullptr;

Vec2 PixelSize() {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    return {width, height};
}

// From the window's own points, which count from the top left, to the game's screen.
Vec2 ToScreen(int x, int y) {
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    Vec2 pixels = PixelSize();
    Vec2 at(x * pixels.x / width, pixels.y - y * pixels.y / height);
    auto area = Window::GameArea();
    return (at - Vec2(area.x, area.y)) / Vec2(area.width, area.height) * Camera::screenSize;
}

void SetMinimised(bool minimised) {
    AudioSource::PauseAll(minimised);
    FrameLoop::Pause(minimised);
    // Nothing is drawn meanwhile: the first frame afterwards takes in the whole span.
    SDL_Event event;
    while (minimised && !FrameLoop::quitRequested && SDL_WaitEvent(&event)) {
        if (event.type == SDL_QUIT) FrameLoop::quitRequested = true;
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_RESTORED)
            SetMinimised(minimised = false);
    }
}

void Handle(const SDL_Event& event) {
    static Vec2 mouse{0};
    switch (event.type) {
        case SDL_QUIT:
            FrameLoop::quitRequested = true;
            break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) SetMinimised(true);
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            if (event.button.which == SDL_TOUCH_MOUSEID) break;
            int button = event.button.button == SDL_BUTTON_LEFT    ? 0
                         : event.button.button == SDL_BUTTON_RIGHT ? 1
                                                                   : 2;
            mouse = ToScreen(event.button.x, event.button.y);
            if (event.type == SDL_MOUSEBUTTONDOWN)
                PointerInput::Down(0, mouse, button);
            else
                PointerInput::Up(0, mouse, button);
            break;
        }
        case SDL_MOUSEMOTION:
            if (event.motion.which == SDL_TOUCH_MOUSEID) break;
            mouse = ToScreen(event.motion.x, event.motion.y);
            PointerInput::Move(0, mouse);
            break;
        case SDL_MOUSEWHEEL:
            PointerInput::Wheel(mouse, {event.wheel.preciseX, event.wheel.preciseY});
            break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            int width = 1, height = 1;
            SDL_GetWindowSize(window, &width, &height);
            Vec2 at = ToScreen(static_cast<int>(event.tfinger.x * width),
                               static_cast<int>(event.tfinger.y * height));
            int finger = static_cast<int>(event.tfinger.fingerId);
            if (event.type == SDL_FINGERDOWN)
                PointerInput::Down(finger, at);
            else if (event.type == SDL_FINGERUP)
                PointerInput::Up(finger, at);
            else
                PointerInput::Move(finger, at);
            break;
        }
        case SDL_TEXTINPUT:
            PointerInput::Type(event.text.text);
            break;
        case SDL_KEYDOWN:
            if (event.key.keysym.sym == SDLK_F11) {
                bool full = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
                SDL_SetWindowFullscreen(window, full ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
            } else {
                PointerInput::Key(event.key.keysym.sym, event.key.keysym.mod);
            }
            break;
    }
}

void HandleEvents() {
    SDL_Event event;
    while (window && SDL_PollEvent(&event)) Guarded("window", [&] { Handle(event); });
}
const FrameStep events(FramePhase::Events, HandleEvents);

}  // namespace

bool Window::Open(const std::string& title, int width, int height) {
    if (SDL_Init(SDL_INIT_VIDEO) == 0) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
        window =
            SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                             SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
        if (window) context = SDL_GL_CreateContext(window);
        if (context) {
            SDL_GL_SetSwapInterval(1);
            Camera::screenSize = PixelSize();
            return true;
        }
    }
    Log::Fatal("no window: ", SDL_GetError());
    Close();
    return false;
}

void Window::Close() {
    if (context) SDL_GL_DeleteContext(std::exchange(context, nullptr));
    if (window) SDL_DestroyWindow(std::exchange(window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool Window::IsOpen() { return window; }
SDL_Window* Window::Handle() { return window; }

Rectangle Window::GameArea() {
    Vec2 pixels = PixelSize(), screen = Camera::screenSize;
    float scale = std::min(pixels.x / screen.x, pixels.y / screen.y);
    Vec2 size = screen * scale, corner = (pixels - size) * 0.5f;
    return {corner.x, corner.y, size.x, size.y};
}

void Window::Present() { SDL_GL_SwapWindow(window); }

}  // namespace Platform
