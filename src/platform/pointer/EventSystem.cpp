#include <algorithm>
#include <map>

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Graphic.h"
#include "platform/pointer/Fingers.h"
#include "platform/pointer/PointerEvent.h"

namespace Platform {

REGISTER_COMPONENT(EventSystem)

namespace {

// Calls every enabled component of an object that handles the event. False when there is none.
template <class Handler, class Call>
bool Tell(const Weak<SceneObject>& object, Call call) {
    bool told = false;
    if (!object || !object->IsActive()) return false;
    for (auto& component : std::vector(object->Components())) {
        auto* handler =
            component && component->IsActive() ? dynamic_cast<Handler*>(component.Raw()) : nullptr;
        if (!handler) continue;
        told = true;
        Guarded(object->Name(), [&] { call(*handler); });
    }
    return told;
}

template <class Handler>
bool Handles(const SceneObject& object) {
    return std::any_of(object.Components().begin(), object.Components().end(), [](auto& component) {
        return component && component->IsActive() && dynamic_cast<Handler*>(component.Raw());
    });
}

// The object itself, or its nearest ancestor that handles the event.
template <class Handler>
Weak<SceneObject> HandlerOf(Weak<SceneObject> object) {
    while (object && !Handles<Handler>(*object)) object = object->Parent();
    return object;
}

struct Press {
    PointerRecord event = std::make_shared<PointerEvent>();
    Weak<SceneObject> click;               // who would get the click
    Weak<SceneObject> dragTarget;          // who would get a drag
    std::vector<Weak<SceneObject>> under;  // entered, and not left yet
    bool down = false;
    bool moved = false;  // since the last frame
};
std::map<int, Press> presses;

struct Input {
    enum class Kind { Down, Move, Up, Wheel, Key, Text } kind;
    int finger = 0, button = 0, key = 0, modifiers = 0;
    Vec2 position{0}, notches{0};
    std::string text;
};
std::vector<Input> inputs;

constexpr float dragThreshold = 10;  // pixels

void RefreshHit(Press& press) {
    auto hits = EventSystem::HitsAt(press.event->position);
    press.event->hit = hits.empty() ? Weak<SceneObject>() : hits[0].object;
    press.event->enterCamera = hits.empty() ? Weak<Camera>() : hits[0].camera;

    std::vector<Weak<SceneObject>> now;
    for (auto o = press.event->hit; o; o = o->Parent()) now.push_back(o);
    auto before = std::exchange(press.under, now);
    auto holds = [](auto& list, auto& object) {
        return std::find(list.begin(), list.end(), object) != list.end();
    };
    for (auto& object : before)
        if (!holds(now, object))
            Tell<PointerExitHandler>(object, [&](auto& h) { h.OnPointerExit(press.event); });
    for (auto& object : now)
        if (!holds(before, object))
            Tell<PointerEnterHandler>(object, [&](auto& h) { h.OnPointerEnter(press.event); });
}

void Down(Press& press, int button) {
    // A record of its own for each press: whoever kept the last one may still read it.
    auto event = std::make_shared<PointerEvent>();
    event->position = event->pressPosition = press.event->position;
    event->button = button;
    press.event = event;
    press.down = true;
    RefreshHit(press);
    event->pressHit = event->hit;
    event->pressCamera = event->enterCamera;
    event->press = HandlerOf<PointerDownHandler>(event->hit);
    press.click = HandlerOf<PointerClickHandler>(event->hit);
    if (!event->press) event->press = press.click;
    press.dragTarget = HandlerOf<DragHandler>(event->hit);
    if (event->hit) Tell<PointerDownHandler>(event->press, [&](auto& h) { h.OnPointerDown(event); });
    if (auto system = EventSystem::Current()) system->Select(HandlerOf<SelectHandler>(event->hit).Get());
}

void Drag(Press& press) {
    auto& event = press.event;
    press.moved = false;
    if (!press.down || !press.dragTarget) return;
    if (!event->dragging) {
        if (glm::distance(event->position, event->pressPosition) <= dragThreshold) return;
        event->dragging = true;
        event->drag = press.dragTarget;
        Tell<BeginDragHandler>(event->drag, [&](auto& h) { h.OnBeginDrag(event); });
        if (event->drag != event->press) {
            // The press is over: what scrolls under the finger is no button any more.
            Tell<PointerUpHandler>(event->press, [&](auto& h) { h.OnPointerUp(event); });
            event->press = nullptr;
            press.click = nullptr;
        }
    }
    Tell<DragHandler>(event->drag, [&](auto& h) { h.OnDrag(event); });
    event->delta = {0, 0};
}

void Up(Press& press) {
    if (!std::exchange(press.down, false)) return;
    auto event = press.event;
    Tell<PointerUpHandler>(event->press, [&](auto& h) { h.OnPointerUp(event); });
    if (press.click && !event->dragging && HandlerOf<PointerClickHandler>(event->hit) == press.click)
        Tell<PointerClickHandler>(press.click, [&](auto& h) { h.OnPointerClick(event); });
    if (event->dragging) Tell<EndDragHandler>(event->drag, [&](auto& h) { h.OnEndDrag(event); });
    event->dragging = false;
    event->press = event->drag = press.click = press.dragTarget = nullptr;
}

void Handle(const Input& input) {
    auto selected = EventSystem::Current() ? EventSystem::Current()->Selected() : Weak<SceneObject>();
    if (input.kind == Input::Kind::Key)
        return void(Tell<TextInputHandler>(selected, [&](auto& h) { h.OnKey(input.key, input.modifiers); }));
    if (input.kind == Input::Kind::Text)
        return void(Tell<TextInputHandler>(selected, [&](auto& h) { h.OnTextInput(input.text); }));

    auto& press = presses[input.finger];
    auto& event = press.event;
    Vec2 delta = input.position - event->position;
    event->position = input.position;
    switch (input.kind) {
        case Input::Kind::Down:
            Up(press);  // a second press without a release in between
            Down(press, input.button);
            if (!press.event->hit) Fingers::Down(input.finger, input.position);
            break;
        case Input::Kind::Move:
            event->delta += delta;
            press.moved = true;
            Fingers::Move(input.finger, input.position);
            break;
        case Input::Kind::Up:
            if (press.moved) Drag(press);
            RefreshHit(press);
            Up(press);
            Fingers::Up(input.finger);
            break;
        default: {
            RefreshHit(press);
            auto scrolls = HandlerOf<ScrollHandler>(event->hit);
            Tell<ScrollHandler>(scrolls, [&](auto& h) { h.OnScroll(event, input.notches); });
            if (!event->hit) Fingers::Wheel(input.position, input.notches.y);
        }
    }
}

void HandleAll() {
    for (auto& input : std::exchange(inputs, {})) Handle(input);
    for (auto& [finger, press] : presses)
        if (press.moved) {
            RefreshHit(press);
            Drag(press);
        }
    Fingers::EndFrame();
}
const FrameStep handle(FramePhase::Pointer, HandleAll);

}  // namespace

Weak<EventSystem> EventSystem::Current() { return Scenes::FindFirst<EventSystem>(); }

void EventSystem::Select(SceneObject* object) {
    if (m_selected.Get() != object) {
        auto before = std::exchange(m_selected, Weak<SceneObject>());
        Tell<DeselectHandler>(before, [](auto& h) { h.OnDeselect(); });
    }
    m_selected = object;
    Tell<SelectHandler>(m_selected, [](auto& h) { h.OnSelect(); });
}

std::vector<EventSystem::Hit> EventSystem::HitsAt(const Vec2& screen) {
    std::vector<Hit> hits;
    for (auto& shown : Canvas::HitsAt(screen)) hits.push_back({shown.graphic->Owner(), shown.camera});
    return hits;
}

void PointerInput::Down(int finger, const Vec2& at, int button) {
    inputs.push_back({.kind = Input::Kind::Down, .finger = finger, .button = button, .position = at});
}
void PointerInput::Move(int finger, const Vec2& at) {
    inputs.push_back({.kind = Input::Kind::Move, .finger = finger, .position = at});
}
void PointerInput::Up(int finger, const Vec2& at, int button) {
    inputs.push_back({.kind = Input::Kind::Up, .finger = finger, .button = button, .position = at});
}
void PointerInput::Wheel(const Vec2& at, const Vec2& notches) {
    inputs.push_back({.kind = Input::Kind::Wheel, .position = at, .notches = notches});
}
void PointerInput::Key(int key, int modifiers) {
    inputs.push_back({.kind = Input::Kind::Key, .key = key, .modifiers = modifiers});
}
void PointerInput::Type(const std::string& text) {
    inputs.push_back({.kind = Input::Kind::Text, .text = text});
}

}  // namespace Platform
