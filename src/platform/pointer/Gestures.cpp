#include "platform/pointer/Gestures.h"

#include <map>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/pointer/Fingers.h"
#include "platform/render/BoxCollider.h"

namespace Platform {

REGISTER_COMPONENT(GestureRecogniser)

namespace {

constexpr float swipeThreshold = 10, pixelsPerNotch = 40;  // pixels
constexpr double wheelPause = 0.2;                         // seconds after which a burst of notches is over

struct Finger {
    Vec2 position{0}, start{0}, told{0};
};
std::map<int, Finger> fingers;
enum class Doing { Nothing, Touching, Swiping, Pinching };
Doing doing = Doing::Nothing;
float pinchDistance = 0;
Vec2 lastPosition{0}, wheelPosition{0};
float wheelNotches = 0;
double wheelEnd = 0;
Weak<GestureRecogniser> current;

Gesture At(const Vec2& position) {
    lastPosition = position;
    Gesture gesture;
    gesture.position = position;
    if (current && current->picksByItself) gesture.pickedObject = current->ObjectUnderFirstFinger();
    return gesture;
}

void Tell(const GestureRecogniser::Notice& notice, const Gesture& gesture) {
    if (GestureRecogniser::enabledGlobally) Guarded("gesture", [&] { notice(gesture); });
}

float Distance() {
    return fingers.size() < 2
               ? 0
               : glm::distance(fingers.begin()->second.position, std::next(fingers.begin())->second.position);
}

void EndSwipe() {
    if (doing != Doing::Swiping || !current) return;
    auto& first = fingers.begin()->second;
    auto gesture = At(first.position);
    gesture.deltaPosition = first.position - first.told;
    gesture.swipeVector = first.position - first.start;
    Tell(current->onSwipeEnd, gesture);
}

void Pinch(const Vec2& position, float delta) {
    if (delta == 0 || !current) return;
    auto gesture = At(position);
    gesture.deltaPinch = std::abs(delta);
    Tell(delta > 0 ? current->onPinchOut : current->onPinchIn, gesture);
}

}  // namespace

void Fingers::Down(int finger, const Vec2& at) {
    lastPosition = at;
    if (!current) return;
    if (doing == Doing::Swiping) EndSwipe();
    fingers[finger] = {at, at, at};
    doing = fingers.size() == 1 ? Doing::Touching : Doing::Pinching;
    pinchDistance = Distance();
}

void Fingers::Move(int finger, const Vec2& at) {
    if (auto found = fingers.find(finger); found != fingers.end()) found->second.position = at;
    if (fingers.empty() || finger == fingers.begin()->first) lastPosition = at;
}

void Fingers::Up(int finger) {
    auto found = fingers.find(finger);
    if (found == fingers.end()) return;
    EndFrame();  // what moved in this very frame still counts
    Vec2 position = found->second.position;
    if (current && doing == Doing::Touching)
        Tell(current->onSimpleTap, At(position));
    else
        EndSwipe();
    fingers.erase(found);
    // The finger that stays after a pinch neither taps nor swipes.
    doing = fingers.empty() ? Doing::Nothing : Doing::Pinching;
    if (fingers.empty() && current) Tell(current->onTouchUp, At(position));
}

void Fingers::Wheel(const Vec2& at, float notches) {
    wheelPosition = at;
    wheelNotches += notches;
}

void Fingers::EndFrame() {
    if (!current) return;
    if (wheelNotches != 0) {
        Pinch(wheelPosition, std::exchange(wheelNotches, 0.0f) * pixelsPerNotch);
        wheelEnd = Clock::SinceStart() + wheelPause;
    } else if (wheelEnd > 0 && Clock::SinceStart() >= wheelEnd) {
        wheelEnd = 0;
        Tell(current->onTouchUp, At(wheelPosition));
    }
    if (fingers.empty()) return;
    if (doing == Doing::Pinching) {
        float distance = Distance();
        if (fingers.size() > 1) {
            Vec2 middle =
                (fingers.begin()->second.position + std::next(fingers.begin())->second.position) * 0.5f;
            Pinch(middle, distance - std::exchange(pinchDistance, distance));
        }
        return;
    }
    auto& first = fingers.begin()->second;
    if (first.position == first.told) return;
    if (doing == Doing::Touching) {
        if (glm::distance(first.position, first.start) <= swipeThreshold) return;
        doing = Doing::Swiping;
        auto gesture = At(first.start);
        Tell(current->onSwipeStart, gesture);
    }
    auto gesture = At(first.position);
    gesture.deltaPosition = first.position - std::exchange(first.told, first.position);
    gesture.swipeVector = first.position - first.start;
    Tell(current->onSwipe, gesture);
}

Weak<GestureRecogniser> GestureRecogniser::Current() { return current; }

void GestureRecogniser::OnEnable() { current = this; }
void GestureRecogniser::OnDisable() {
    if (current == this) current = nullptr;
    fingers.clear();
    doing = Doing::Nothing;
}

Vec2 GestureRecogniser::FirstFingerPosition() const { return lastPosition; }

Weak<SceneObject> GestureRecogniser::ObjectUnderFirstFinger() const {
    for (auto& picking : cameras)
        if (picking.camera && picking.camera->IsActive())
            if (auto hit = CastRay(picking.camera->ScreenToRay(lastPosition), picking.camera->mask);
                hit.object)
                return hit.object;
    return {};
}

}  // namespace Platform
