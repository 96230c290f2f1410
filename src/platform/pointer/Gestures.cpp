#include "platform/pointer/Gestures.h"

#include <map>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/pointer/SceneTouch.h"
#include "platform/render/BoxCollider.h"

namespace Platform {

// Reports touches that start on the scene, outside all windows: onTouchDown for the first finger, then a tap,
// a swipe or a pinch, then onTouchUp for the last finger. The event system calls the SceneTouch functions.
REGISTER_COMPONENT(GestureRecogniser)

namespace {

constexpr float swipeThreshold = 10;  // in pixels
// The mouse wheel is reported as a pinch. Each notch moves the imaginary fingers apart by this distance.
constexpr float pixelsPerNotch = 40;
constexpr double wheelPause = 0.2;  // in seconds; a longer pause ends a wheel gesture

struct Finger {
    Vec2 position{0};
    Vec2 start{0};     // where it was pressed
    Vec2 reported{0};  // the position at the last onSwipe
};
std::map<int, Finger> fingers;  // by number; only those pressed on the scene, not on the UI
enum class State {
    Nothing,
    Touching,  // one finger, which has hardly moved: may become a tap or a swipe
    Swiping,
    Pinching,  // lasts until all fingers are lifted
};
State state = State::Nothing;
float pinchDistance = 0;  // between the first two fingers
// Position of the latest press, move, release or wheel turn. Of a press on a window, only the release counts.
Vec2 lastPosition{0};
Vec2 wheelPosition{0};            // of the pointer when the wheel was last turned
float wheelNotches = 0;           // not reported yet
double wheelEnd = 0;              // when the wheel gesture ends unless the wheel turns again; 0: none
Weak<GestureRecogniser> current;  // the enabled recogniser

Weak<SceneObject> PickObject(const std::vector<Weak<Camera>>& cameras, const Vec2& screen) {
    for (auto& camera : cameras)
        if (camera && camera->IsActive())
            if (auto hit = CastRay(camera->ScreenToRay(screen), camera->visibleLayers); hit.object)
                return hit.object;
    return {};
}

Gesture GestureAt(const Vec2& position) {
    Gesture gesture;
    gesture.position = position;
    if (current && current->picksObjects) gesture.pickedObject = PickObject(current->cameras, position);
    return gesture;
}

// Calls one of the recogniser's callbacks. Don't use references to fingers afterwards: a callback may disable
// the recogniser, which removes all fingers.
void Notify(GestureRecogniser::GestureCallback GestureRecogniser::*callback, const Gesture& gesture) {
    if (current && GestureRecogniser::enabledGlobally)
        Guarded("gesture", [&] { ((*current).*callback)(gesture); });
}

void NotifySwipe(GestureRecogniser::GestureCallback GestureRecogniser::*callback, const Finger& finger) {
    auto gesture = GestureAt(finger.position);
    gesture.deltaPosition = finger.position - finger.reported;
    gesture.swipeVector = finger.position - finger.start;
    Notify(callback, gesture);
}

void NotifyPinch(const Vec2& position, float delta) {
    if (delta == 0) return;
    auto gesture = GestureAt(position);
    gesture.deltaPinch = std::abs(delta);
    Notify(delta > 0 ? &GestureRecogniser::onPinchOut : &GestureRecogniser::onPinchIn, gesture);
}

// Measures the distance between the first two fingers. notify: whether to report its change as a pinch; false
// if it changed because a finger was added or removed.
void UpdatePinch(bool notify) {
    if (fingers.size() < 2) return;
    Vec2 a = fingers.begin()->second.position, b = std::next(fingers.begin())->second.position;
    float before = std::exchange(pinchDistance, glm::distance(a, b));
    if (notify) NotifyPinch((a + b) * 0.5f, pinchDistance - before);
}

void UpdateWheel() {
    if (wheelNotches != 0) {
        wheelEnd = Clock::SinceStart() + wheelPause;
        NotifyPinch(wheelPosition, std::exchange(wheelNotches, 0.0f) * pixelsPerNotch);
    } else if (wheelEnd > 0 && Clock::SinceStart() >= wheelEnd) {
        wheelEnd = 0;
        Notify(&GestureRecogniser::onTouchUp, GestureAt(wheelPosition));  // as after a real pinch
    }
}

void UpdateFingers() {
    if (state == State::Pinching) return UpdatePinch(/*notify=*/true);
    if (fingers.empty()) return;
    if (auto& first = fingers.begin()->second; state == State::Touching) {
        if (glm::distance(first.position, first.start) <= swipeThreshold) return;
        state = State::Swiping;
        Notify(&GestureRecogniser::onSwipeStart, GestureAt(first.start));
    }
    if (state != State::Swiping) return;  // onSwipeStart may have disabled the recogniser
    auto& first = fingers.begin()->second;
    if (first.position == first.reported) return;
    Finger moved = first;  // still has the old `reported`, from which NotifySwipe() measures
    first.reported = first.position;
    NotifySwipe(&GestureRecogniser::onSwipe, moved);
}

}  // namespace

void SceneTouch::Down(int finger, const Vec2& at) {
    lastPosition = at;
    if (!current) return;
    UpdateFingers();                // handle movements of this frame first
    if (state == State::Swiping) {  // a second finger ends the swipe
        state = State::Pinching;
        Finger first = fingers.begin()->second;
        NotifySwipe(&GestureRecogniser::onSwipeEnd, first);
        if (!current) return;  // disabled by the callback
    }
    fingers[finger] = {at, at, at};
    state = fingers.size() == 1 ? State::Touching : State::Pinching;
    UpdatePinch(/*notify=*/false);
    if (state == State::Touching) Notify(&GestureRecogniser::onTouchDown, GestureAt(at));
}

void SceneTouch::Move(int finger, const Vec2& at) {
    if (auto found = fingers.find(finger); found != fingers.end()) found->second.position = at;
    lastPosition = at;
}

// mayTap: false if the touch was interrupted, for example by a pause.
void SceneTouch::Up(int finger, bool mayTap) {
    if (!fingers.contains(finger)) return;
    UpdateFingers();  // handle movements of this frame first
    auto lifted = fingers.extract(finger);
    if (lifted.empty()) return;  // a callback has disabled the recogniser
    // A finger that remains after a pinch neither taps nor swipes.
    auto before = std::exchange(state, fingers.empty() ? State::Nothing : State::Pinching);
    UpdatePinch(/*notify=*/false);
    Vec2 position = lifted.mapped().position;
    if (before == State::Touching && mayTap) Notify(&GestureRecogniser::onSimpleTap, GestureAt(position));
    if (before == State::Swiping) NotifySwipe(&GestureRecogniser::onSwipeEnd, lifted.mapped());
    if (fingers.empty()) Notify(&GestureRecogniser::onTouchUp, GestureAt(position));
}

void SceneTouch::Wheel(const Vec2& at, float notches) {
    lastPosition = at;
    if (!current) return;
    wheelPosition = at;
    wheelNotches += notches;
}

void SceneTouch::EndFrame() {
    UpdateWheel();
    UpdateFingers();
}

Weak<GestureRecogniser> GestureRecogniser::Current() { return current; }

void GestureRecogniser::OnEnable() { current = this; }
void GestureRecogniser::OnDisable() {
    if (current != this) return;
    current = nullptr;
    fingers.clear();
    state = State::Nothing;
    wheelNotches = 0;
    wheelEnd = 0;
}

Gesture GestureRecogniser::MakeTapAtPointer() {
    Gesture tap;
    tap.position = lastPosition;
    // Tutorials need the object even if picksObjects is false: that only saves time in real gestures.
    if (current) tap.pickedObject = PickObject(current->cameras, lastPosition);
    return tap;
}

}  // namespace Platform
