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

// Handlers get the touched object. They can also be written without parameters.
using VoidDelegate = SafeAction<Weak<SceneObject>>;
using BoolDelegate = SafeAction<Weak<SceneObject>, bool>;
using VectorDelegate = SafeAction<Weak<SceneObject>, const Vec2& /*screen position*/>;
using Vector2Delegate =
    SafeAction<Weak<SceneObject>, const Vec2& /*moved by*/, const Vec2& /*screen position*/>;

// Base of components that call handlers for pointer events on their object.
class PointerListener : public Platform::Component {
public:
    // A muted listener still catches pointer events but calls no handlers. Used while a window closes.
    void SetMuted(bool muted);

protected:
    bool IsMuted() const { return m_isMuted; }
    virtual void ForgetPress() {}  // The release of the current press then causes no click.

private:
    bool m_isMuted = false;
};

// Calls handlers when its object, such as a button, is pressed:
// - at the press: onDown, onClickPosition
// - if held for 0.5 s, which makes it a long press: OnLongPress, then onLongClick every 0.2 s
// - at the release: onUp, onUpAndState; then OnLongPressEnd if it was long, otherwise onClick and onLongClick
//
// If a handler sends a request to the server, the listener ignores taps until 0.5 s after the request has
// ended, so that a double tap buys only once. An ignored tap causes no calls, not even of onDown and onUp.
class EventTriggerListener final : public PointerListener,
                                   public Platform::PointerDownHandler,
                                   public Platform::PointerUpHandler,
                                   public Platform::PointerEnterHandler,
                                   public Platform::PointerExitHandler,
                                   public Platform::SelectHandler,
                                   public Platform::DeselectHandler {
public:
    static Weak<EventTriggerListener> Get(const Weak<SceneObject>& object);  // adds one if missing

    VoidDelegate onClick;  // not after a drag, and not if the finger has slid off the object
    VoidDelegate onDown, onUp, onEnter, onExit;
    VoidDelegate onSelect, onDeselect;  // a press selects the object until something else is pressed
    VoidDelegate onUpdateSelect;        // only called by OnUpdateSelected(), which is unused
    BoolDelegate onUpAndState;          // true if released over the pressed object
    VectorDelegate onClickPosition, OnLongPress;
    VoidDelegate OnLongPressEnd, onLongClick;
    Weak<Platform::Object> parameter;  // the widget that controls this object, if any

    // While a RequestScope exists, all requests that are sent count as requests of its listener, which then
    // ignores taps as described above. The listener creates one when it calls a handler. Other code only
    // needs UnattributedRequests.
    class RequestScope {
    public:
        explicit RequestScope(const Weak<EventTriggerListener>& listener);
        ~RequestScope();
        RequestScope(const RequestScope&) = delete;
        RequestScope& operator=(const RequestScope&) = delete;

    private:
        const Weak<EventTriggerListener> m_outer;  // the listener of the enclosing scope, or null
    };
    void IgnoreTapsUntilEnded(int64_t request);  // called for each request that is sent in its RequestScope

    void OnClick();  // simulates a click for the tutorial: calls onClick, unless taps are ignored
    bool IgnoresTaps() const;
    // Call this when a window or a button shows something new. The listeners on and below `root` stop waiting
    // for requests. They ignore taps that were meant for the old contents: a press that isn't released yet,
    // the second tap of a double tap, and all taps within the next `ignoreTapsFor` seconds.
    static void ResetForReuse(const SceneObject& root, double ignoreTapsFor = 0);
    void OnUpdateSelected() { Call(onUpdateSelect); }
    void OnLongPressBegin();  // reports a long press; the tutorial also calls it to simulate one
    void OnMyLongPressEnd();  // ends a press of any length; calls OnLongPressEnd only after a long one
    // After this, the current press only causes onUp and onUpAndState, at its release.
    void CancelLongCllick() { m_onPressing = false; }

    void OnPointerDown(const PointerRecord& event) override;
    void OnPointerUp(const PointerRecord& event) override;
    void OnPointerEnter(const PointerRecord& event) override;
    void OnPointerExit(const PointerRecord& event) override;
    void OnSelect() override { Call(onSelect); }
    void OnDeselect() override { Call(onDeselect); }

protected:
    void Update() override;
    void OnDisable() override { ForgetPress(); }
    void OnDestroy() override;
    void ForgetPress() override { m_onPressing = m_onPressEventTriggered = m_multiClick = false; }

private:
    void Call(const VoidDelegate& handler) {
        if (!IsMuted()) handler(Owner());
    }
    void OnAnyRequestEnded(int64_t request);

    Vec2 m_lastPosition{0};                // of the pointer, on the screen
    bool m_onPressing = false;             // pressed, and the press wasn't cancelled
    bool m_onPressEventTriggered = false;  // the press has been reported as a long press
    bool m_multiClick = false;             // the press repeats onLongClick
    double m_pressStartTime = 0;           // in game time, which can be slowed or paused
    double m_lastRepeat = 0;               // when onLongClick was last repeated, in game time
    std::set<int64_t> m_requests;          // pending requests that its handlers have sent
    double m_ignoresTapsUntil = 0;         // in real time
    bool m_ignoresRelease = false;         // the press was ignored, so its release is, too
};

// Requests that are sent while this scope object exists are attributed to no listener, so no button ignores
// taps because of them.
struct UnattributedRequests : EventTriggerListener::RequestScope {
    UnattributedRequests() : RequestScope({}) {}
};

// Reports drags that start on its object.
class DragEventTriggerListener final : public PointerListener,
                                       public Platform::BeginDragHandler,
                                       public Platform::DragHandler,
                                       public Platform::EndDragHandler {
public:
    static Weak<DragEventTriggerListener> Get(const Weak<SceneObject>& object);  // adds one if missing

    Vector2Delegate onDrag;
    VectorDelegate onDragStart, onDragEnd;

    void OnBeginDrag(const PointerRecord& event) override;
    void OnDrag(const PointerRecord& event) override;
    void OnEndDrag(const PointerRecord& event) override;

protected:
    void OnDestroy() override;
};

}  // namespace KXGUI
