#include "platform/pointer/Gestures.h"

#include <map>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/pointer/SceneTouch.h"
#include "platform/render/BoxCollider.h"

namespace Platform {

REGISTER_COMPONENT(GestureRecogniser)

namespace {

constexpr float swipeThreshold = 10, pixelsPerNotch = 40;  // pixels
constexpr double wheelPause = 0.2;                         // in seconds; a longer pause ends a wheel gesture

struct Finger {
    Vec2 position{0}, start{0}, told{0};
};
std::map<int, Finger> fingers;
enum class Doing { Nothing, Touching, Swiping, Pinching };
Doing doing = Doing::Nothing;
float pinchDistance = 0;
Vec2 lastPosition{0}, wheelPosition{0};
float wheelNotches = 0;
double wheelEnd = 0;  // 0: no wheel gesture is active
Weak<GestureRecogniser> current;

Weak<SceneObject> Pick(const std::vector<Weak<Camera>>& cameras, const Vec2& screen) {
    for (auto& camera : cameras)
        if (camera && camera->IsActive())
            if (auto hit = CastRay(camera->ScreenToRay(screen), camera->mask); hit.object) return hit.object;
    return {};
}

Gesture At(const Vec2& position) {
    Gesture gesture;
    gesture.position = position;
    if (current && current->picksByItself) gesture.pickedObject = Pick(current->cameras, position);
    return gesture;
}

// The callback may disable the recogniser, which removes all fingers.
void Tell(GestureRecogniser::Notice GestureRecogniser::*notice, const Gesture& gesture) {
    if (current && GestureRecogniser::enabledGlobally)
        Guarded("gesture", [&] { ((*current).*notice)(gesture); });
}

void TellSwipe(GestureRecogniser::Notice GestureRecogniser::*notice, const Finger& finger) {
    auto gesture = At(finger.position);
    gesture.deltaPosition = finger.position - finger.told;
    gesture.swipeVector = finger.position - finger.start;
    Tell(notice, gesture);
}

void Pinch(const Vec2& position, float delta) {
    if (delta == 0) return;
    auto gesture = At(position);
    gesture.deltaPinch = std::abs(delta);
    Tell(delta > 0 ? &GestureRecogniser::onPinchOut : &GestureRecogniser::onPinchIn, gesture);
}

// Only the first two fingers count.
void MeasurePinch(bool tells) {
    if (fingers.size() < 2) return;
    Vec2 a = fingers.begin()->second.position, b = std::next(fingers.begin())->second.position;
    float before = std::exchange(pinchDistance, glm::distance(a, b));
    if (tells) Pinch((a + b) * 0.5f, pinchDistance - before);
}

void FollowWheel() {
    if (wheelNotches != 0) {
        wheelEnd = Clock::SinceStart() + wheelPause;
        Pinch(wheelPosition, std::exchange(wheelNotches, 0.0f) * pixelsPerNotch);
    } else if (wheelEnd > 0 && Clock::SinceStart() >= wheelEnd) {
        wheelEnd = 0;
        Tell(&GestureRecogniser::onTouchUp, At(wheelPosition));
    }
}

void FollowFingers() {
    if (doing == Doing::Pinching) return MeasurePinch(true);
    if (fingers.empty()) return;
    if (auto& first = fingers.begin()->second; doing == Doing::Touching) {
        if (glm::distance(first.position, first.start) <= swipeThreshold) return;
        doing = Doing::Swiping;
        Tell(&GestureRecogniser::onSwipeStart, At(first.start));
    }
    if (doing != Doing::Swiping) return;
    auto& first = fingers.begin()->second;
    if (first.position == first.told) return;
    Finger moved = first;
    first.told = first.position;
    TellSwipe(&GestureRecogniser::onSwipe, moved);
}

}  // namespace

void SceneTouch::Down(int finger, const Vec2& at) {
    lastPosition = at;
    if (!current) return;
    FollowFingers();  // handle movements of this frame first
    if (doing == Doing::Swiping) {
        doing = Doing::Pinching;
        TellSwipe(&GestureRecogniser::onSwipeEnd, Finger(fingers.begin()->second));
        if (!current) return;
    }
    fingers[finger] = {at, at, at};
    doing = fingers.size() == 1 ? Doing::Touching : Doing::Pinching;
    MeasurePinch(false);
    if (doing == Doing::Touching) Tell(&GestureRecogniser::onTouchDown, At(at));
}

void SceneTouch::Move(int finger, const Vec2& at) {
    if (auto found = fingers.find(finger); found != fingers.end()) found->second.position = at;
    if (fingers.empty() || finger == fingers.begin()->first) lastPosition = at;
}

void SceneTouch::Up(int finger, bool mayTap) {
    if (!fingers.contains(finger)) return;
    FollowFingers();
    auto lifted = fingers.extract(finger);
    if (lifted.empty()) return;
    // A finger that remains after a pinch neither taps nor swipes.
    auto did = std::exchange(doing, fingers.empty() ? Doing::Nothing : Doing::Pinching);
    MeasurePinch(false);
    Vec2 position = lifted.mapped().position;
    if (did == Doing::Touching && mayTap) Tell(&GestureRecogniser::onSimpleTap, At(position));
    if (did == Doing::Swiping) TellSwipe(&GestureRecogniser::onSwipeEnd, lifted.mapped());
    if (fingers.empty()) Tell(&GestureRecogniser::onTouchUp, At(position));
}

void SceneTouch::Wheel(const Vec2& at, float notches) {
    lastPosition = at;
    if (!current) return;
    wheelPosition = at;
    wheelNotches += notches;
}

void SceneTouch::EndFrame() {
    FollowWheel();
    FollowFingers();
}

Weak<GestureRecogniser> GestureRecogniser::Current() { return current; }

void GestureRecogniser::OnEnable() { current = this; }
void GestureRecogniser::OnDisable() {
    if (current != this) return;
    current = nullptr;
    fingers.clear();
    doing = Doing::Nothing;
    wheelNotches = 0;
    wheelEnd = 0;
}

Gesture GestureRecogniser::TapOfFirstFinger() {
    Gesture tap;
    tap.position = lastPosition;
    if (current) tap.pickedObject = Pick(current->cameras, lastPosition);
    return tap;
}

}  // namespace Platform
