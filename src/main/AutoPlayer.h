#pragma once
#include <functional>
#include <map>
#include <string>

#include "platform/SceneObject.h"
#include "platform/render/Texture.h"

namespace QuarinGame {

// Controls the client like a user: waits, taps and reads texts. Impossible actions throw std::runtime_error.
//
// Game time runs as fast as the machine allows, but waits for requests and background work. Durations are in
// seconds of game time, positions in screen pixels from the bottom left. Window names have no ".prefab".
class AutoPlayer {
public:
    AutoPlayer();  // stops the clock, which then only advances in Frame()

    void Frame(float seconds = 1 / 60.0f);  // advances game time by this duration, and runs a frame
    void WaitSeconds(float seconds);        // runs frames at 60 frames per second
    // Runs frames until the condition holds. False if it doesn't within the given time.
    bool Until(const std::function<bool()>& isTrue, float seconds = 30);

    void WaitFor(const std::string& window, float seconds = 30);
    void WaitUntilGone(const std::string& window, float seconds = 30);
    std::vector<std::string> Windows() const;  // all visible ones, back to front
    bool IsShown(const std::string& window) const;

    // An id is the path of a widget in its window. "Panel:list[2]:name" means the third row of a list, and
    // "Panel:list[Tea]:name" the row with the text or the sprite "Tea", or with the text whose key is "Tea".
    Platform::Weak<Platform::SceneObject> Find(const std::string& window, const std::string& id) const;
    std::string Text(const std::string& window, const std::string& id) const;
    // All numbers in the widget's text.
    std::vector<int> Numbers(const std::string& window, const std::string& id) const;
    // The first number in the widget's text; 0 if there is none.
    int Number(const std::string& window, const std::string& id) const;
    // Waits until the widget can be tapped, for example until its window has loaded or the server has
    // replied. Scrolls lists if necessary.
    void Tap(const std::string& window, const std::string& id);
    bool CanTap(const std::string& window, const std::string& id) const;  // without waiting
    bool TryTap(const std::string& window, const std::string& id);  // if CanTap(), taps and returns true

    void Press(const Platform::Vec2& at, int finger = 0);
    void Move(const Platform::Vec2& to, float seconds = 0, int finger = 0);  // drags; only after Press()
    void Release(int finger = 0);
    void TapAt(const Platform::Vec2& at);
    // Turns the mouse wheel. A positive number zooms in.
    void Zoom(const Platform::Vec2& at, float notches);
    void Type(const std::string& text);  // replaces the text of the selected input field
    // Debug commands, which only a server in test mode accepts.
    void AddProp(int64_t prop, int32_t count);  // puts items into the player's bag
    void UnlockAllScenes();

    void Minimise(bool minimised);  // time passes without frames until the game is restored
    static bool IsOnScreen(const Platform::Vec2& at);
    static Platform::Vec2 CentreOf(const Platform::SceneObject& object);
    // The points that the tutorial tells the player to tap: the centres of the holes in its mask. Empty if
    // the mask isn't in front.
    static std::vector<Platform::Vec2> TutorialTargets();

    Platform::Pixels Picture();                 // of the screen, in a new frame
    bool SavePicture(const std::string& file);  // false if the file can't be written or nothing is drawn
    std::string Statistics();                   // about all frames so far

private:
    // Unlike Frame(), doesn't advance game time, for example while a request is running.
    void RunFrameAtCurrentTime();
    void ScrollIntoView(const std::string& window, const std::string& id);
    // The reason why a tap wouldn't reach the widget; empty if it would. Sets `at` to the widget's centre.
    std::string Obstacle(const std::string& window, const std::string& id, Platform::Vec2& at) const;

    std::map<int, Platform::Vec2> m_fingers;  // last position of each finger
    bool m_minimised = false;
    std::vector<double> m_frameMillis;           // duration of each frame that advanced game time
    std::map<std::string, double> m_firstShown;  // for each window, in milliseconds since the process started
};

}  // namespace QuarinGame
