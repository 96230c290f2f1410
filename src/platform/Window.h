#pragma once
#include <string>

#include "platform/Math.h"

struct SDL_Window;

namespace Platform {

// The window in which the client plays, with its drawing context. Only one exists. What it hears of the
// pointer and the keys goes to PointerInput.
class Window {
public:
    // None opens without a screen or without OpenGL; one error line then says why.
    static bool Open(const std::string& title, int width = 1136, int height = 640);
    static void SetIcon(const std::string& path);  // of a picture; without it the desktop has its own
    static void Close();
    static bool IsOpen();

    // Where the game's screen lies in the window, in pixels from the bottom left. It keeps its shape when the
    // player resizes the window.
    static Rectangle GameArea();
    // From the window's own points, which count from the top left, to the game's screen.
    static Vec2 ToScreen(const Vec2& point);

    // An input method offers its words beside this place on the game's screen, where the player writes.
    static void OfferWordsBeside(const Rectangle& place);

    // Shows the frame, and waits until the next one is due.
    static void Present();

    static SDL_Window* Handle();
};

}  // namespace Platform
