#include "platform/Window.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>

#include "platform/FrameLoop.h"
#include "platform/Log.h"

namespace Platform {

namespace {
SDL_Window* window = nullptr;
SDL_GLContext context = nullptr;

void HandleEvents() {
    if (!window) return;
    SDL_Event event;
    while (SDL_PollEvent(&event))
        if (event.type == SDL_QUIT) FrameLoop::quitRequested = true;
}
const FrameStep events(FramePhase::Events, HandleEvents);
}  // namespace

bool Window::Open(const std::string& title, int width, int height) {
    SDL_SetHint(SDL_HINT_VIDEO_HIGHDPI_DISABLED, "0");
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

Vec2 Window::PixelSize() {
    int width = 0, height = 0;
    if (window) SDL_GL_GetDrawableSize(window, &width, &height);
    return {width, height};
}

void Window::Present() { SDL_GL_SwapWindow(window); }

}  // namespace Platform
