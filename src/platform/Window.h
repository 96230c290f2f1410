#pragma once
#include <string>

#include "platform/Math.h"

struct SDL_Window;

namespace Platform {

// The desktop window of the client, with its OpenGL context. There is only one. Mouse, touch and
// key events go to PointerInput.
class Window {
public:
    // Fails without a display or without OpenGL, and then logs one error.
    static bool Open(const std::string& title, int width = 1136, int height = 640);
    // An image file; without it the desktop shows its default icon.
    static void SetIcon(const std::string& path);
    static void Close();
    static bool IsOpen();

    // The area of the game in the window, in pixels from the bottom left. It keeps its aspect ratio when
    // the player resizes the window.
    static Rectangle GameArea();
    // Converts window coordinates, from the top left, to a point on the game's screen.
    static Vec2 ToGameScreen(const Vec2& point);

    // Tells the input method where the player is typing, so that it shows its suggestions there.
    static void SetTextInputArea(const Rectangle& area);

    // Shows the frame, and waits until the next one is due.
    static void Present();

    static SDL_Window* SdlWindow();
};

}  // namespace Platform
