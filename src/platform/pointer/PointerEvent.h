#pragma once
#include "platform/SceneObject.h"
#include "platform/render/Camera.h"

namespace Platform {

// What one finger does on the canvas, from its press to its release. Whoever keeps it may read it later.
// Points are screen pixels from the bottom left. The mouse with its left button is the first finger.
struct PointerEvent {
    Vec2 position{0}, pressPosition{0};
    Vec2 delta{0};  // since the last drag event
    bool dragging = false;
    Weak<SceneObject> hit;          // under the pointer now
    Weak<SceneObject> pressHit;     // under it at the press
    Weak<SceneObject> press, drag;  // who got the press and who gets the drag
    Weak<Camera> pressCamera, enterCamera;
};
using PointerRecord = std::shared_ptr<PointerEvent>;

// Components that derive from these hear of the pointer. The front-most hit object that handles an event gets
// it, or else its nearest ancestor that does.
struct PointerDownHandler {
    virtual void OnPointerDown(const PointerRecord& event) = 0;
};
struct PointerUpHandler {
    virtual void OnPointerUp(const PointerRecord& event) = 0;
};
struct PointerEnterHandler {
    virtual void OnPointerEnter(const PointerRecord& event) = 0;
};
struct PointerExitHandler {
    virtual void OnPointerExit(const PointerRecord& event) = 0;
};
struct PointerClickHandler {
    virtual void OnPointerClick(const PointerRecord& event) = 0;
};
struct SelectHandler {
    virtual void OnSelect() = 0;
};
struct DeselectHandler {
    virtual void OnDeselect() = 0;
};
struct BeginDragHandler {
    virtual void OnBeginDrag(const PointerRecord& event) = 0;
};
struct DragHandler {
    virtual void OnPressBeforeDrag() {}  // a finger lies on it, and may drag it soon
    virtual void OnDrag(const PointerRecord& event) = 0;
};
struct EndDragHandler {
    virtual void OnEndDrag(const PointerRecord& event) = 0;
};
struct ScrollHandler {
    virtual void OnScroll(const PointerRecord& event, const Vec2& notches) = 0;
};
struct TextInputHandler {
    virtual void OnTextInput(const std::string& text) = 0;
    virtual void OnKey(int key, int modifiers) = 0;  // SDL's key code and modifiers
};

// On the canvas's root. Turns fingers into events.
class EventSystem final : public Component {
public:
    static Weak<EventSystem> Current();

    struct Hit {
        Weak<SceneObject> object;
        Weak<Camera> camera;
    };
    // Ray targets under a screen point, the front-most first, over all windows.
    static std::vector<Hit> HitsAt(const Vec2& screen);

    // Whether a press there is for nobody: something has just taken the place of what the finger tapped, and
    // whoever taps twice by habit doesn't mean it.
    static bool IsTooSoon(const Vec2& screen, int finger = 0);
    // What lies below the object serves something new, and counts as another one from now on.
    static void Renew(const SceneObject& root);
    // What takes the place of the thing that was tapped last is meant as well, such as the next page.
    static void Continue();

    Weak<SceneObject> Selected() const { return m_selected; }
    void Select(SceneObject* object);

protected:
    void OnPause(bool paused) override;

private:
    Weak<SceneObject> m_selected;
};

// Where the fingers come from: the window, or a script.
namespace PointerInput {
void Down(int finger, const Vec2& screen);
void Move(int finger, const Vec2& screen);
void Up(int finger, const Vec2& screen);
void Leave(int finger);  // it points nowhere any more, unless it still presses
void Wheel(const Vec2& screen, const Vec2& notches);
void Key(int key, int modifiers);
void Type(const std::string& text);
}  // namespace PointerInput

}  // namespace Platform
