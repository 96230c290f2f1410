#include <SDL2/SDL_keycode.h>

#include <algorithm>
#include <map>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Graphic.h"
#include "platform/pointer/EscapeKey.h"
#include "platform/pointer/PointerEvent.h"
#include "platform/pointer/SceneTouch.h"

namespace Platform {

// The functions of PointerInput queue input. Once per frame, HandleAll() turns it into events for the objects
// under the pointer. Presses and wheel turns outside all windows go to SceneTouch, which recognises gestures.
// The EventSystem component keeps the selected object, such as a text field: it gets the keys.
REGISTER_COMPONENT(EventSystem)

namespace {

// Calls each enabled component that handles the event. Exceptions are logged.
template <class Handler, class Call>
void Send(const Weak<SceneObject>& object, Call call) {
    if (!object) return;
    // Copy the list: handlers may add and remove components.
    for (auto& component : std::vector(object->Components())) {
        // Retired components are destroyed at the end of the frame.
        if (!component || !component->IsActive() || component->IsRetired()) continue;
        if (auto* handler = As<Handler>(component.Raw())) Guarded(object->Name(), [&] { call(*handler); });
    }
}

template <class Handler>
bool Handles(const SceneObject& object) {
    return std::any_of(object.Components().begin(), object.Components().end(), [](auto& component) {
        return component && component->IsActive() && As<Handler>(component.Raw());
    });
}

// The object itself or its nearest ancestor that handles the event. Null if the object's window gets no
// events at present (see Raycaster::sendsEvents).
template <class Handler>
Weak<SceneObject> HandlerOf(Weak<SceneObject> object) {
    auto raycaster = object ? object->GetAbove<Raycaster>() : Weak<Raycaster>();
    if (raycaster && !raycaster->sendsEvents) return {};
    while (object && !Handles<Handler>(*object)) object = object->Parent();
    return object;
}

// The player can't have meant an object that has only just appeared. So for some time after a tap, presses at
// the same place are ignored if they would hit another object.
constexpr float doubleTapDistance = 20;  // pixels
constexpr double doubleTapTime = 0.5;    // in seconds, from the release to the next press
constexpr double thirdTapTime = 0.3;     // replaces doubleTapTime once a press has been ignored
// Players who tap quickly through a comic or dialogue may go on tapping after its last page has closed. So
// lastPageTime replaces doubleTapTime if the tap came less than quickTapTime after a page had appeared.
constexpr double lastPageTime = 1.2, quickTapTime = 2.5;  // in seconds
// Presses at the same place form a series if they are less than this apart: see EventSystem::OnNewPage(). It
// must be longer than doubleTapTime and a tap together. Otherwise, steady taps could turn a page only every
// second time.
constexpr double seriesTime = 0.8;  // in seconds, from press to press
constexpr double never = -10;       // in seconds; long before the first frame

struct LastTap {
    double time = never;  // of the release
    Vec2 position{0};
    Weak<SceneObject> handler;     // the object that handled the tap
    bool hitScene = false;         // the tap hit no window, only the scene behind all windows
    bool hasIgnoredPress = false;  // a press after the tap has been ignored
};

// A finger on the screen, or the mouse.
struct Finger {
    LastTap lastTap;
    PointerRecord state = std::make_shared<PointerState>();  // passed to handlers; new after each release
    Weak<SceneObject> clickHandler;                          // will get the click, if there is one
    Weak<SceneObject> dragCandidate;                         // will get the drag, if there is one
    std::vector<Weak<SceneObject>> hovered;                  // the object under the finger and its ancestors
    double lastPressTime = never;                            // also of ignored presses
    bool isPressed = false;
    bool isInSeries = false;       // the last press continued a series: see seriesTime
    bool hasMoved = false;         // since the last SendMovements()
    bool isInWindow = false;       // false if the mouse is outside the game's desktop window
    uint32_t hitTestRevision = 0;  // Canvas::HitTestRevision() at the last hit test
};
std::map<int, Finger> fingers;  // by number; the mouse is 0
double newestPageTime = never;  // when the newest page of a comic or dialogue appeared

struct Input {
    enum class Kind { Down, Move, Up, Leave, Cancel, Wheel, Key, Text } kind;
    int finger = 0;
    int key = 0, modifiers = 0;  // SDL key code and modifiers
    Vec2 position{0};
    Vec2 notches{0};  // of the mouse wheel
    std::string text;
};
std::vector<Input> inputs;  // since the last frame

void SetHovered(Finger& finger, const EventSystem::Hit& hit) {
    auto state = finger.state;
    state->hit = hit.object;
    state->hitCamera = hit.camera;

    std::vector<Weak<SceneObject>> now;
    for (auto o = state->hit; o; o = o->Parent()) now.push_back(o);
    auto before = std::exchange(finger.hovered, now);
    auto contains = [](auto& list, auto& object) {
        return std::find(list.begin(), list.end(), object) != list.end();
    };
    for (auto& object : before)
        if (!contains(now, object))
            Send<PointerExitHandler>(object, [&](auto& h) { h.OnPointerExit(state); });
    for (auto& object : now)
        if (!contains(before, object))
            Send<PointerEnterHandler>(object, [&](auto& h) { h.OnPointerEnter(state); });
}

void UpdateHovered(Finger& finger) {
    finger.hitTestRevision = Canvas::HitTestRevision();
    auto hits = EventSystem::HitsAt(finger.state->position);
    SetHovered(finger, hits.empty() ? EventSystem::Hit{} : hits[0]);
}

// The object that handles a press on the hit object. One that only handles clicks counts, too.
Weak<SceneObject> PressHandlerOf(const Weak<SceneObject>& hit) {
    auto press = HandlerOf<PointerDownHandler>(hit);
    return press ? press : HandlerOf<PointerClickHandler>(hit);
}

// A press that is handled now happened at some time since the previous frame.
double EarliestPressTime() { return Clock::UnscaledTime() - Clock::UnscaledDelta(); }

bool IsAtSamePlace(const LastTap& last, const Vec2& position) {
    return glm::distance(position, last.position) <= doubleTapDistance;
}

// Whether a press is the second one of a double tap, but would hit another object than the first.
bool IsStrayDoubleTap(const LastTap& last, const Vec2& position) {
    bool mayHaveClosedLastPage = newestPageTime < last.time && last.time < newestPageTime + quickTapTime;
    double ignoreTime = mayHaveClosedLastPage  ? lastPageTime
                        : last.hasIgnoredPress ? thirdTapTime
                                               : doubleTapTime;
    if (!IsAtSamePlace(last, position) || EarliestPressTime() >= last.time + ignoreTime) return false;
    auto hits = EventSystem::HitsAt(position);
    bool hitsScene = hits.empty();
    if (hitsScene || last.hitScene) return hitsScene != last.hitScene;
    return PressHandlerOf(hits[0].object) != last.handler;
}

// Remembers taps on the scene and on objects that handle presses. Call before sending the tap's events: their
// handlers may call OnNewPage(), which changes what is remembered.
void RememberTap(Finger& finger) {
    auto& state = *finger.state;
    bool isTap =
        !state.dragging && glm::distance(state.position, state.pressPosition) <= EventSystem::dragThreshold;
    if (isTap && (state.pressHandler || !state.pressHit))
        finger.lastTap = {.time = Clock::UnscaledTime(),
                          .position = state.position,
                          .handler = state.pressHandler,
                          .hitScene = !state.pressHit};
}

void Press(Finger& finger) {
    finger.isPressed = true;
    finger.hasMoved = false;
    UpdateHovered(finger);
    auto state = finger.state;
    state->delta = {0, 0};
    state->pressPosition = state->position;
    state->pressHit = state->hit;
    state->pressCamera = state->hitCamera;
    state->pressHandler = PressHandlerOf(state->hit);
    finger.clickHandler = HandlerOf<PointerClickHandler>(state->hit);
    finger.dragCandidate = HandlerOf<DragHandler>(state->hit);
    Send<DragHandler>(finger.dragCandidate, [](auto& h) { h.OnPressThatMayDrag(); });  // stops a gliding list
    Send<PointerDownHandler>(state->pressHandler, [&](auto& h) { h.OnPointerDown(state); });
    if (auto system = EventSystem::Current()) system->Select(HandlerOf<SelectHandler>(state->pressHit).Get());
}

void Drag(Finger& finger) {
    auto state = finger.state;
    if (!state->dragging) {
        if (glm::distance(state->position, state->pressPosition) <= EventSystem::dragThreshold) return;
        state->dragging = true;
        state->dragHandler = finger.dragCandidate;
        Send<BeginDragHandler>(state->dragHandler, [&](auto& h) { h.OnBeginDrag(state); });
        if (state->dragHandler != state->pressHandler) {
            // The finger drags another object, such as the list around a button: release the button.
            Send<PointerUpHandler>(state->pressHandler, [&](auto& h) { h.OnPointerUp(state); });
            state->pressHandler = nullptr;
        }
    }
    Send<DragHandler>(state->dragHandler, [&](auto& h) { h.OnDrag(state); });
    state->delta = {0, 0};
}

// Sends the events of all movements since the last call. If objects changed under a resting pointer, sends
// their enter and exit events.
void SendMovements(Finger& finger) {
    bool moved = std::exchange(finger.hasMoved, false);
    if (!moved &&
        (finger.isPressed || !finger.isInWindow || finger.hitTestRevision == Canvas::HitTestRevision()))
        return;
    UpdateHovered(finger);
    if (moved && finger.isPressed && finger.dragCandidate) Drag(finger);
}

// Whether the finger has slid off the pressed object. False if the object has moved or shrunk under a resting
// finger: that is still a click.
bool HasSlidOff(const PointerState& state) {
    bool isOutside = !state.hit || !state.hit->IsPartOf(state.pressHandler.Get());
    return isOutside && glm::distance(state.position, state.pressPosition) > EventSystem::dragThreshold;
}

void Release(Finger& finger) {
    if (!std::exchange(finger.isPressed, false)) return;
    auto state = finger.state;
    RememberTap(finger);
    if (HasSlidOff(*state)) state->dragging = true;  // no click, even if nothing handles drags
    Send<PointerUpHandler>(state->pressHandler, [&](auto& h) { h.OnPointerUp(state); });
    if (finger.clickHandler && !state->dragging &&
        HandlerOf<PointerClickHandler>(state->hit) == finger.clickHandler)
        Send<PointerClickHandler>(finger.clickHandler, [&](auto& h) { h.OnPointerClick(state); });
    if (state->dragging) Send<EndDragHandler>(state->dragHandler, [&](auto& h) { h.OnEndDrag(state); });

    // Handlers may have kept the state of this press, so the next press gets a new one.
    finger.state = std::make_shared<PointerState>();
    finger.state->position = state->position;
    finger.state->hit = state->hit;
    finger.state->hitCamera = state->hitCamera;
}

// Ends a press without a click.
void Cancel(int number, Finger& finger) {
    if (!finger.isPressed) return;
    finger.state->dragging = true;  // Release() sends no click after a drag
    Release(finger);
    SceneTouch::Up(number, /*mayTap=*/false);
}

void SetPosition(Finger& finger, const Vec2& position) {
    if (std::exchange(finger.isInWindow, true) && position == finger.state->position) return;
    finger.state->delta += position - finger.state->position;
    finger.state->position = position;
    finger.hasMoved = true;
}

Weak<SceneObject> Selected() {
    auto system = EventSystem::Current();
    return system ? system->Selected() : Weak<SceneObject>();
}

void HandleKey(const Input& input) {
    auto selected = Selected();
    bool isWriting = selected && Handles<TextInputHandler>(*selected);
    if (input.key != SDLK_ESCAPE)
        Send<TextInputHandler>(selected, [&](auto& h) { h.OnKey(input.key, input.modifiers); });
    else if (isWriting)
        EventSystem::Current()->Select(nullptr);
    else
        EscapeKey::Press();
}

void Handle(const Input& input) {
    auto& finger = fingers[input.finger];
    switch (input.kind) {
        case Input::Kind::Key:
            return HandleKey(input);
        case Input::Kind::Text:
            return Send<TextInputHandler>(Selected(), [&](auto& h) { h.OnTextInput(input.text); });
        case Input::Kind::Down:
            Cancel(input.finger, finger);  // ends a press whose release was lost
            SetPosition(finger, input.position);
            finger.isInSeries = IsAtSamePlace(finger.lastTap, input.position) &&
                                EarliestPressTime() < finger.lastPressTime + seriesTime;
            finger.lastPressTime = Clock::UnscaledTime();
            if (IsStrayDoubleTap(finger.lastTap, input.position)) {
                finger.lastTap.hasIgnoredPress = true;
                break;
            }
            Press(finger);
            // Presses outside all windows may become gestures.
            if (!finger.state->pressHit) SceneTouch::Down(input.finger, input.position);
            break;
        case Input::Kind::Move:
            SetPosition(finger, input.position);
            SceneTouch::Move(input.finger, input.position);
            break;
        case Input::Kind::Up:
            SetPosition(finger, input.position);
            SceneTouch::Move(input.finger, input.position);
            if (finger.hasMoved)
                SendMovements(finger);
            else
                UpdateHovered(finger);  // another object may have appeared under the finger
            Release(finger);
            SceneTouch::Up(input.finger);
            break;
        case Input::Kind::Leave:
            if (finger.isPressed) break;
            finger.hasMoved = finger.isInWindow = false;
            SetHovered(finger, {});
            break;
        case Input::Kind::Cancel:
            for (auto& [number, other] : fingers) Cancel(number, other);
            break;
        case Input::Kind::Wheel:
            SetPosition(finger, input.position);
            UpdateHovered(finger);
            Send<ScrollHandler>(HandlerOf<ScrollHandler>(finger.state->hit),
                                [&](auto& h) { h.OnScroll(finger.state, input.notches); });
            if (!finger.state->hit) SceneTouch::Wheel(input.position, input.notches.y);
            break;
    }
}

void HandleAll() {
    for (auto& input : std::exchange(inputs, {})) Handle(input);
    for (auto& [number, finger] : fingers) SendMovements(finger);
    SceneTouch::EndFrame();
}
const FrameStep handleInputs(FramePhase::Pointer, HandleAll);  // calls it in each frame

}  // namespace

Weak<EventSystem> EventSystem::Current() { return Scenes::FindFirst<EventSystem>(); }

void EventSystem::OnPause(bool paused) {
    // The finger may have been released during the pause, without an event.
    if (!paused) PointerInput::Cancel();
}

void EventSystem::Select(SceneObject* object) {
    if (m_selected.Get() != object) {
        auto before = std::exchange(m_selected, Weak<SceneObject>());
        Send<DeselectHandler>(before, [](auto& h) { h.OnDeselect(); });
    }
    m_selected = object;
    // Sent even if the object was selected before, so at each press.
    Send<SelectHandler>(m_selected, [](auto& h) { h.OnSelect(); });
}

std::vector<EventSystem::Hit> EventSystem::HitsAt(const Vec2& point) {
    std::vector<Hit> hits;
    for (auto& shown : Canvas::HitsAt(point)) hits.push_back({shown.graphic->Owner(), shown.camera});
    return hits;
}

bool EventSystem::IgnoresPressAt(const Vec2& point, int finger) {
    return IsStrayDoubleTap(fingers[finger].lastTap, point);
}
// Called when the objects below the root show something new: the second tap on them is then ignored as well.
void EventSystem::IgnoreSecondTapOn(const SceneObject& root) {
    for (auto& [number, finger] : fingers)
        if (finger.lastTap.handler && finger.lastTap.handler->IsPartOf(&root))
            finger.lastTap.handler = nullptr;  // then IsStrayDoubleTap() treats every object as another one
}
// Called when the next page of a comic or dialogue appears.
void EventSystem::OnNewPage() {
    newestPageTime = Clock::UnscaledTime();
    for (auto& [number, finger] : fingers) {
        if (finger.isInSeries)
            finger.lastTap.time = never;  // accepts the next press at once
        else
            finger.lastTap.handler = nullptr;  // as in IgnoreSecondTapOn()
    }
}

void PointerInput::Down(int finger, const Vec2& point) {
    inputs.push_back({.kind = Input::Kind::Down, .finger = finger, .position = point});
}
void PointerInput::Move(int finger, const Vec2& point) {
    inputs.push_back({.kind = Input::Kind::Move, .finger = finger, .position = point});
}
void PointerInput::Up(int finger, const Vec2& point) {
    inputs.push_back({.kind = Input::Kind::Up, .finger = finger, .position = point});
}
void PointerInput::Leave(int finger) { inputs.push_back({.kind = Input::Kind::Leave, .finger = finger}); }
void PointerInput::Cancel() { inputs.push_back({.kind = Input::Kind::Cancel}); }
void PointerInput::Wheel(const Vec2& point, const Vec2& notches) {
    inputs.push_back({.kind = Input::Kind::Wheel, .position = point, .notches = notches});
}
void PointerInput::Key(int key, int modifiers) {
    inputs.push_back({.kind = Input::Kind::Key, .key = key, .modifiers = modifiers});
}
void PointerInput::Type(const std::string& text) {
    inputs.push_back({.kind = Input::Kind::Text, .text = text});
}

}  // namespace Platform
