#pragma once
#include "platform/SceneObject.h"
#include "platform/render/Camera.h"

namespace Platform {

// State of one finger, or of the mouse, which is finger 0. Positions are screen pixels from the bottom left.
struct PointerState {
    Vec2 position{0}, pressPosition{0};
    Vec2 delta{0};  // since the last drag event
    // True once the finger has moved far enough for a drag. Also true at the release if the finger has slid
    // off the pressed object, or if the press was cancelled: then there is no click.
    bool dragging = false;
    Weak<SceneObject> hit;                        // front-most object under the pointer
    Weak<SceneObject> pressHit;                   // the object that was there at the press
    Weak<SceneObject> pressHandler, dragHandler;  // objects that handle the press and the drag
    Weak<Camera> hitCamera, pressCamera;          // cameras that see hit and pressHit
};
// The `event` that handlers get is no copy but the state itself. They may keep it: it is updated until the
// finger is released.
using PointerRecord = std::shared_ptr<PointerState>;

// Components handle events by deriving from the structs below. Presses and the wheel go to the front-most
// object under the pointer. Drags, releases and clicks go to the object that was pressed. An event that the
// object doesn't handle goes to its nearest ancestor that does. Enter and exit events go to the object under
// the pointer and all its ancestors. Text and keys go to the selected object: pressing an object selects it.
struct PointerDownHandler {
    virtual void OnPointerDown(const PointerRecord& event) = 0;
};
struct PointerUpHandler {
    // The finger was released, or has started to drag another object, such as the list around a button.
    virtual void OnPointerUp(const PointerRecord& event) = 0;
};
struct PointerEnterHandler {
    virtual void OnPointerEnter(const PointerRecord& event) = 0;
};
struct PointerExitHandler {
    virtual void OnPointerExit(const PointerRecord& event) = 0;
};
struct PointerClickHandler {
    // The finger was pressed and released on the object, without a drag.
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
    virtual void OnPressThatMayDrag() {}  // a finger was pressed on the object and may start a drag
    virtual void OnDrag(const PointerRecord& event) = 0;
};
struct EndDragHandler {
    virtual void OnEndDrag(const PointerRecord& event) = 0;
};
struct ScrollHandler {
    // Notches of the mouse wheel: x to the right, y away from the player.
    virtual void OnScroll(const PointerRecord& event, const Vec2& notches) = 0;
};
struct TextInputHandler {
    virtual void OnTextInput(const std::string& text) = 0;
    virtual void OnKey(int key, int modifiers) = 0;  // SDL key code and modifiers
};

// Turns pointer and key input into events for the handlers above. Belongs on the root of the canvas.
// The second press of a double tap is ignored if it would hit another object than the first: players must not
// press a button that has just appeared under their finger.
class EventSystem final : public Component {
public:
    static constexpr float dragThreshold = 10;  // pixels that a finger can move without starting a drag

    static Weak<EventSystem> Current();

    struct Hit {
        Weak<SceneObject> object;
        Weak<Camera> camera;
    };
    // The objects on all canvases that a press at this screen point can hit, front to back.
    static std::vector<Hit> HitsAt(const Vec2& point);

    // Whether a press at this point would be ignored now, as the second one of a double tap.
    static bool IgnoresPressAt(const Vec2& point, int finger = 0);
    // Call when the objects below the root show something new, such as the next question. The second press of
    // a double tap on them is then ignored even if it hits the same object.
    static void IgnoreSecondTapOn(const SceneObject& root);
    // Call when the next page of a comic or dialogue appears. A double tap then turns only one page. In a
    // longer series of quick taps, only the second one is ignored. If a quick tap closes the last page, a
    // press on what was behind it is ignored for about a second, in case the player taps once too often.
    static void OnNewPage();

    Weak<SceneObject> Selected() const { return m_selected; }
    void Select(SceneObject* object);  // null: nothing is selected

protected:
    void OnPause(bool paused) override;

private:
    Weak<SceneObject> m_selected;
};

// Queues input of the pointer and the keyboard for the event system, which handles it in the next frame.
// Called by Window, or by a script that plays the game. Points are screen pixels from the bottom left.
namespace PointerInput {
void Down(int finger, const Vec2& point);
void Move(int finger, const Vec2& point);
void Up(int finger, const Vec2& point);
void Leave(int finger);  // the mouse left the game's desktop window; ignored while its button is pressed
void Cancel();           // ends all presses, without clicks
void Wheel(const Vec2& point, const Vec2& notches);
void Key(int key, int modifiers);
void Type(const std::string& text);
}  // namespace PointerInput

}  // namespace Platform
