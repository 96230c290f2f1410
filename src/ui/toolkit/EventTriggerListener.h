#pragma once
#include <cstdint>
#include <set>

#include "events/SafeAction.h"
#include "platform/pointer/PointerEvent.h"

namespace KXGUI {

using Platform::PointerRecord;
using Platform::SceneObject;
using Platform::Vec2;
using Platform::Weak;

// Handlers get the touched object; one that doesn't need it may leave it out.
using VoidDelegate = SafeAction<Weak<SceneObject>>;
using BoolDelegate = SafeAction<Weak<SceneObject>, bool>;
using VectorDelegate = SafeAction<Weak<SceneObject>, const Vec2& /*screen*/>;
using Vector2Delegate = SafeAction<Weak<SceneObject>, const Vec2& /*moved by*/, const Vec2& /*screen*/>;

// Tells the game of the pointer's events on its object.
class PointerListener : public Platform::Component {
public:
    // A deaf one still catches the pointer, but tells nobody: that is how a window goes.
    void SetDeaf(bool deaf);

protected:
    bool Hears() const { return !m_deaf; }
    virtual void Forget() {}  // a press under way

private:
    bool m_deaf = false;
};

// Clicks, long presses and repeated clicks. Times are seconds of the game's clock.
//
// Whatever its handlers ask the server for, within their own call, is this one's request: it rests until that
// has ended, and a moment longer. So whoever taps twice by habit pays once. It doesn't rest for what a
// handler puts off, to a timer or an answer, nor for what goes out under OwnAffairs.
class EventTriggerListener final : public PointerListener,
                                   public Platform::PointerDownHandler,
                                   public Platform::PointerUpHandler,
                                   public Platform::PointerEnterHandler,
                                   public Platform::PointerExitHandler,
                                   public Platform::SelectHandler,
                                   public Platform::DeselectHandler {
public:
    static Weak<EventTriggerListener> Get(const Weak<SceneObject>& object);  // added when missing

    VoidDelegate onClick;  // a short press without a drag, wherever it was released
    VoidDelegate onDown, onUp, onEnter, onExit, onSelect, onDeselect;
    VoidDelegate onUpdateSelect;     // when somebody says OnUpdateSelected
    BoolDelegate onUpAndState;       // whether it was released over the pressed object
    VectorDelegate onClickPosition;  // at the press
    VectorDelegate OnLongPress;      // after half a second
    VoidDelegate OnLongPressEnd;
    VoidDelegate onLongClick;          // a click, or again and again while held
    Weak<Platform::Object> parameter;  // the widget that owns the object

    // While it lives, whatever goes to the server was asked for by a press on this one; none: see OwnAffairs.
    class Asking {
    public:
        explicit Asking(const Weak<EventTriggerListener>& who);
        ~Asking();
        Asking(const Asking&) = delete;
        Asking& operator=(const Asking&) = delete;

    private:
        const Weak<EventTriggerListener> m_before;
    };
    void Await(int64_t request);

    void OnClick();  // a click that somebody else made
    bool Rests() const;
    // All below the object serve something new: no tap before was meant for that, and no request under way
    // holds it up. They begin to answer after so many seconds.
    static void Renew(const SceneObject& root, double reading = 0);
    void OnUpdateSelected() { Tell(onUpdateSelect); }
    void OnLongPressBegin();
    void OnMyLongPressEnd();
    void CancelLongCllick() { m_onPressing = false; }  // nothing more comes of the press but its up

    void OnPointerDown(const PointerRecord& event) override;
    void OnPointerUp(const PointerRecord& event) override;
    void OnPointerEnter(const PointerRecord& event) override;
    void OnPointerExit(const PointerRecord& event) override;
    void OnSelect() override { Tell(onSelect); }
    void OnDeselect() override { Tell(onDeselect); }

protected:
    void Update() override;
    void OnDisable() override { Forget(); }
    void OnDestroy() override;
    void Forget() override { m_onPressing = m_onPressEventTriggered = m_multiClick = false; }

private:
    void Tell(const VoidDelegate& slot) {
        if (Hears()) slot(Owner());
    }
    void EndAwaiting(int64_t request);

    Vec2 m_lastPosition{0};
    bool m_onPressing = false, m_onPressEventTriggered = false;  // a press is under way; it is a long one
    bool m_multiClick = false;                                   // ... and clicks again and again
    double m_pressStartTime = 0, m_lastRepeat = 0;
    std::set<int64_t> m_requests;  // its own that have not ended
    double m_restsUntil = 0;       // on the unscaled clock
    bool m_skipsUp = false;        // the press came while it rested
};

// While it lives, whatever goes to the server is the client's own affair, and no button rests for it.
struct OwnAffairs : EventTriggerListener::Asking {
    OwnAffairs() : Asking({}) {}
};

class DragEventTriggerListener final : public PointerListener,
                                       public Platform::BeginDragHandler,
                                       public Platform::DragHandler,
                                       public Platform::EndDragHandler {
public:
    static Weak<DragEventTriggerListener> Get(const Weak<SceneObject>& object);  // added when missing

    Vector2Delegate onDrag;
    VectorDelegate onDragStart, onDragEnd;

    void OnBeginDrag(const PointerRecord& event) override;
    void OnDrag(const PointerRecord& event) override;
    void OnEndDrag(const PointerRecord& event) override;

protected:
    void OnDestroy() override;
};

}  // namespace KXGUI
