#pragma once
#include <string>

#include "platform/Math.h"

struct SDL_Window;

namespace Platform {

// The window in which the client plays, with its drawing context. Only one exists.
class Window {
public:
    // None opens without a screen or without OpenGL; one error line then says why.
    static bool Open(const std::string& title, int width = 1136, int height = 640);
    static void Close();
    static bool IsOpen();

    // Of the window as it is now. The game's own screen keeps the size that it had at the start.
    static Vec2 PixelSize();
    static void Present();

    static SDL_Window* Handle();
};

}  // namespace Platform
