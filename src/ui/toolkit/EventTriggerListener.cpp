#include "ui/toolkit/EventTriggerListener.h"

#include "engine/kernel/GameObjectUtil.h"
#include "events/SystemEvents.h"
#include "platform/Clock.h"
#include "platform/pointer/Controls.h"

namespace KXGUI {

using EngineCore::EngineCoreEvents::SystemEvents::OnRequestEnded;
using EngineCore::EngineCoreEvents::SystemEvents::OnRequestSent;
using EngineCore::GameObjectUtil::GetOrAddComponent;
using Platform::Bind;
using Platform::Clock;

// An EventTriggerListener calls handlers when its object, such as a button, is pressed. If a handler sends a
// request to the server, taps are ignored until shortly after the response: a double tap buys only once.

static constexpr double DURATION_THRESHOLD = 0.5;   // seconds after which a press is long, and so no click
static constexpr double DURATION_LONGCLICK = 0.2;   // seconds between calls of onLongClick in a long press
static constexpr double ignoreAfterResponse = 0.5;  // seconds for which taps are ignored after the response

REGISTER_COMPONENT(EventTriggerListener)
REGISTER_COMPONENT(DragEventTriggerListener)

Weak<EventTriggerListener> EventTriggerListener::Get(const Weak<SceneObject>& object) {
    return GetOrAddComponent<EventTriggerListener>(object);
}
Weak<DragEventTriggerListener> DragEventTriggerListener::Get(const Weak<SceneObject>& object) {
    return GetOrAddComponent<DragEventTriggerListener>(object);
}

// The listeners of a closing window are muted: they still catch taps, but call no handlers.
void PointerListener::SetMuted(bool muted) {
    m_isMuted = muted;
    if (muted) ForgetPress();
}

// The listener whose handler is running; null if there is none. Requests that are sent now belong to it.
static Weak<EventTriggerListener> s_requestingListener;
static void OnAnyRequestSent(int64_t request) {
    if (s_requestingListener) s_requestingListener->IgnoreTapsUntilEnded(request);
}

EventTriggerListener::RequestScope::RequestScope(const Weak<EventTriggerListener>& listener)
    : m_outer(std::exchange(s_requestingListener, listener)) {
    OnRequestSent += Bind<&OnAnyRequestSent>();  // Adding the handler again has no effect.
}
EventTriggerListener::RequestScope::~RequestScope() { s_requestingListener = m_outer; }

void EventTriggerListener::IgnoreTapsUntilEnded(int64_t request) {
    m_requests.insert(request);
    OnRequestEnded += Bind<&EventTriggerListener::OnAnyRequestEnded>(this);
}
void EventTriggerListener::OnAnyRequestEnded(int64_t request) {
    if (m_requests.erase(request)) m_ignoresTapsUntil = Clock::UnscaledTime() + ignoreAfterResponse;
    if (m_requests.empty()) OnRequestEnded -= Bind<&EventTriggerListener::OnAnyRequestEnded>(this);
}
bool EventTriggerListener::IgnoresTaps() const {
    // A tap in this frame may have been made at any time since the previous one.
    double earliestTap = Clock::UnscaledTime() - Clock::UnscaledDelta();
    return !m_requests.empty() || earliestTap < m_ignoresTapsUntil;
}
// Called when a window or a button shows something new. Ignores taps that were meant for the old contents.
void EventTriggerListener::ResetForReuse(const SceneObject& root, double ignoreTapsFor) {
    Platform::EventSystem::IgnoreSecondTapOn(root);  // the second tap of a double tap
    for (auto& listener : root.GetAllBelow<EventTriggerListener>()) {
        listener->ForgetPress();
        listener->m_requests.clear();
        listener->m_ignoresTapsUntil = Clock::UnscaledTime() + ignoreTapsFor;
    }
}

// Whether the object can be clicked: it has no button or other control, or one that is interactable.
static bool IsClickable(const SceneObject& object) {
    auto control = object.Get<Platform::Control>();
    return !control || control->IsInteractable();
}

// Called by the tutorial, to simulate a click. Real clicks are handled in OnPointerUp().
void EventTriggerListener::OnClick() {
    if (IgnoresTaps() || !IsClickable(*Owner())) return;
    RequestScope scope(this);  // Requests that the handler sends belong to this listener.
    onClick(Owner());
}

void EventTriggerListener::OnPointerDown(const PointerRecord& event) {
    if (IsMuted()) return;
    m_ignoresRelease = IgnoresTaps();
    if (m_ignoresRelease) return;
    RequestScope scope(this);
    m_lastPosition = event->position;
    OnMyLongPressEnd();  // of another finger; otherwise, this press would count as long, too
    onDown(Owner());
    if (IsMuted()) return;  // The handler has closed the window.
    m_pressStartTime = Clock::Time();
    m_onPressing = true;
    onClickPosition(Owner(), event->position);  // at the press, despite its name
}

void EventTriggerListener::OnPointerEnter(const PointerRecord& event) {
    m_lastPosition = event->position;
    Call(onEnter);
}
void EventTriggerListener::OnPointerExit(const PointerRecord& event) {
    m_lastPosition = event->position;
    Call(onExit);
}

void EventTriggerListener::Update() {
    double now = Clock::Time();
    bool isLong = m_onPressing && now - m_pressStartTime >= DURATION_THRESHOLD;
    if (isLong && !m_onPressEventTriggered) OnLongPressBegin();
    if (!m_onPressing) m_multiClick = false;  // stops repeating onLongClick
    // Check m_onPressing again: a handler of OnLongPress may have cancelled the press.
    if (!onLongClick || !m_onPressing || !isLong) return;
    // Repeat onLongClick from now on, for the first time after a further DURATION_LONGCLICK.
    if (!std::exchange(m_multiClick, true)) m_lastRepeat = now;
    if (now - m_lastRepeat < DURATION_LONGCLICK) return;
    m_lastRepeat = now;
    if (IgnoresTaps()) return;
    RequestScope scope(this);
    onLongClick(Owner());
}

void EventTriggerListener::OnLongPressBegin() {
    m_onPressEventTriggered = true;
    OnLongPress(Owner(), m_lastPosition);
}
void EventTriggerListener::OnMyLongPressEnd() {
    if (m_onPressing && m_onPressEventTriggered) OnLongPressEnd(Owner());
    m_onPressing = m_onPressEventTriggered = false;
}

void EventTriggerListener::OnPointerUp(const PointerRecord& event) {
    if (IsMuted() || std::exchange(m_ignoresRelease, false)) return;
    RequestScope scope(this);
    onUp(Owner());
    bool isOverPressedObject = event->hit == event->pressHit;
    onUpAndState(Owner(), isOverPressedObject);
    // Update() decides whether a press is long. Don't compare the time here: if the frame since the press
    // took long, that would lose even a quick click.
    bool isShort = !m_onPressEventTriggered;
    // A release beside the object is a click, too, if the object has moved away from the finger. If the
    // finger has slid off the object, the press counts as a drag.
    bool isClick = m_onPressing && isShort && !event->dragging && IsClickable(*Owner());
    OnMyLongPressEnd();  // calls OnLongPressEnd only if the press was long
    if (!isClick) return;
    onClick(Owner());
    Call(onLongClick);  // also for short clicks, unless onClick has muted this listener
}

void EventTriggerListener::OnDestroy() {
    // Breaks reference cycles: a handler can hold an object that in turn holds this listener.
    onClick = onDown = onUp = onEnter = onExit = onSelect = onDeselect = onUpdateSelect = OnLongPressEnd =
        onLongClick = {};
    onClickPosition = OnLongPress = {};
    onUpAndState = {};
}

void DragEventTriggerListener::OnBeginDrag(const PointerRecord& event) {
    if (!IsMuted()) onDragStart(Owner(), event->position);
}
void DragEventTriggerListener::OnDrag(const PointerRecord& event) {
    if (!IsMuted()) onDrag(Owner(), event->delta, event->position);
}
void DragEventTriggerListener::OnEndDrag(const PointerRecord& event) {
    if (!IsMuted()) onDragEnd(Owner(), event->position);
}
void DragEventTriggerListener::OnDestroy() {
    onDrag = {};
    onDragStart = onDragEnd = {};
}

}  // namespace KXGUI
