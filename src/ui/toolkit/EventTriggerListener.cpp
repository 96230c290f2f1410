#include "ui/toolkit/EventTriggerListener.h"

#include "platform/Clock.h"

namespace KXGUI {

using Platform::Clock;

static constexpr double longPress = 0.5, repeat = 0.2;

REGISTER_COMPONENT(EventTriggerListener)
REGISTER_COMPONENT(DragEventTriggerListener)

Weak<EventTriggerListener> EventTriggerListener::Get(const Weak<SceneObject>& object) {
    return object->GetOrAdd<EventTriggerListener>();
}
Weak<DragEventTriggerListener> DragEventTriggerListener::Get(const Weak<SceneObject>& object) {
    return object->GetOrAdd<DragEventTriggerListener>();
}

void PointerListener::SetDeaf(bool deaf) {
    m_deaf = deaf;
    if (deaf) Forget();
}

void EventTriggerListener::OnPointerDown(const PointerRecord& event) {
    if (!Hears()) return;
    m_lastPosition = event->position;
    onDown(Owner());
    if (!Hears()) return;
    m_pressStart = Clock::Time();
    m_pressing = true;
    onClickPosition(Owner(), event->position);
}

void EventTriggerListener::OnPointerEnter(const PointerRecord& event) {
    m_lastPosition = event->position;
    Tell(onEnter);
}
void EventTriggerListener::OnPointerExit(const PointerRecord& event) {
    m_lastPosition = event->position;
    Tell(onExit);
}

void EventTriggerListener::Update() {
    double now = Clock::Time();
    bool held = m_pressing && now - m_pressStart >= longPress;
    if (held && !m_long) OnLongPressBegin();
    if (!m_pressing) m_repeating = false;
    if (!onLongClick || !m_pressing || !held) return;
    if (!std::exchange(m_repeating, true)) m_lastRepeat = now;
    if (now - m_lastRepeat < repeat) return;
    m_lastRepeat = now;
    onLongClick(Owner());
}

void EventTriggerListener::OnLongPressBegin() {
    m_long = true;
    OnLongPress(Owner(), m_lastPosition);
}
void EventTriggerListener::OnMyLongPressEnd() {
    if (m_pressing && m_long) OnLongPressEnd(Owner());
    m_pressing = m_long = false;
}

void EventTriggerListener::OnPointerUp(const PointerRecord& event) {
    if (!Hears()) return;
    onUp(Owner());
    onUpAndState(Owner(), event->hit == event->pressHit);
    bool isShort = Clock::Time() - m_pressStart < longPress && !event->dragging;
    bool clicks = m_pressing && isShort;
    OnMyLongPressEnd();
    if (!clicks) return;
    onClick(Owner());
    Tell(onLongClick);
}

void EventTriggerListener::OnDestroy() {
    // Handlers may lead to whoever holds this object.
    onClick = onDown = onUp = onEnter = onExit = onSelect = onDeselect = onUpdateSelect = OnLongPressEnd =
        onLongClick = {};
    onClickPosition = OnLongPress = {};
    onUpAndState = {};
}

void DragEventTriggerListener::OnBeginDrag(const PointerRecord& event) {
    if (Hears()) onDragStart(Owner(), event->position);
}
void DragEventTriggerListener::OnDrag(const PointerRecord& event) {
    if (Hears()) onDrag(Owner(), event->delta, event->position);
}
void DragEventTriggerListener::OnEndDrag(const PointerRecord& event) {
    if (Hears()) onDragEnd(Owner(), event->position);
}
void DragEventTriggerListener::OnDestroy() {
    onDrag = {};
    onDragStart = onDragEnd = {};
}

}  // namespace KXGUI
