#include "platform/Window.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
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
    switch (event.type) {
        case SDL_QUIT:
            FrameLoop::quitRequested = true;
            break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) SetMinimised(true);
            break;
        case SDL_KEYDOWN:
            if (event.key.keysym.sym == SDLK_F11) {
                bool full = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
                SDL_SetWindowFullscreen(window, full ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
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
