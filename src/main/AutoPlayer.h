#pragma once
#include <functional>
#include <map>
#include <string>

#include "platform/SceneObject.h"
#include "platform/render/Texture.h"

namespace QuarinGame {

// Plays in a person's place: waits, taps and looks. Time runs as fast as the machine allows, but never ahead
// of work under way. Seconds are the game's, points are screen pixels from the bottom left, and windows are
// named without ".prefab". What can't be done throws, and says why.
class AutoPlayer {
public:
    AutoPlayer();  // from now on nobody else turns the clock

    void Frame(float seconds = 1 / 60.0f);
    void Run(float seconds);
    // False when it didn't come true in time.
    bool Until(const std::function<bool()>& isTrue, float seconds = 30);

    void WaitFor(const std::string& window, float seconds = 30);
    void WaitUntilGone(const std::string& window, float seconds = 30);
    std::vector<std::string> Windows() const;  // from the back to the front
    bool IsShown(const std::string& window) const;

    // Ids are those of the widgets; "Panel:list[2]:name" is a part of the third row, "Panel:list[Tea]:name"
    // of the one that says "Tea", or shows "tea.png".
    Platform::Weak<Platform::SceneObject> Find(const std::string& window, const std::string& id) const;
    std::string Text(const std::string& window, const std::string& id) const;
    std::vector<int> Numbers(const std::string& window, const std::string& id) const;  // in that text
    int Number(const std::string& window, const std::string& id) const;                // the first; 0: none
    // Waits for what is covered, still on its way or only just there, and for the answer that a button waits
    // for; draws near what lies further down a list.
    void Tap(const std::string& window, const std::string& id);
    bool CanTap(const std::string& window, const std::string& id) const;  // at once
    bool TryTap(const std::string& window, const std::string& id);        // false when it can't be tapped yet

    void Press(const Platform::Vec2& at, int finger = 0);
    void Move(const Platform::Vec2& to, float seconds = 0, int finger = 0);
    void Release(int finger = 0);
    void TapAt(const Platform::Vec2& at);
    void Pinch(const Platform::Vec2& at, float notches);
    void Type(const std::string& text);
    void GetProp(int64_t prop, int32_t count);  // a present of the server, which must be one for tests
    void OpenAllDoors();                        // another one: every scene lets the player in
    void Minimise(bool minimised);              // no frames run meanwhile
    static bool IsOnScreen(const Platform::Vec2& at);
    static Platform::Vec2 CentreOf(const Platform::SceneObject& object);
    static std::vector<Platform::Vec2> HolesOfGuide();  // through which it wants a tap

    Platform::Pixels Picture();                 // of this moment
    bool SavePicture(const std::string& file);  // false when it can't be written, or nothing is drawn
    std::string Statistics();                   // of all frames until now

private:
    void Step();
    void BringIntoView(const std::string& window, const std::string& id);
    // Why a tap on it would not arrive; empty when it would.
    std::string Obstacle(const std::string& window, const std::string& id, Platform::Vec2& at) const;

    std::map<int, Platform::Vec2> m_fingers;
    bool m_minimised = false;
    std::vector<double> m_frameMillis;           // without those that only wait for work in the background
    std::map<std::string, double> m_firstShown;  // milliseconds after the start of the process
};

}  // namespace QuarinGame
