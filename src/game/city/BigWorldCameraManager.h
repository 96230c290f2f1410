#pragma once
#include <vector>

#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"
#include "platform/ValueTween.h"
#include "platform/pointer/Gestures.h"
#include "platform/render/Camera.h"

namespace QuarinGame {

// The main camera of the city map is moved by the player's gestures and by flights: animations of a few
// seconds that take it to a building. Swipes and pinches are ignored during a flight.

// On the main camera: keeps gestures from moving it out of the city.
class BigWorldCameraParam final : public Platform::Component {
public:
    // Planes around the allowed area, in spite of the name. Their forward directions point into it.
    std::vector<Platform::Weak<Platform::SceneObject>> boxCollider;
    bool IsOutBounds(const Platform::Vec3& position) const;
    void VisitFields(Platform::FieldVisitor& fields) override { fields("boxCollider", boxCollider); }
};

// On the main camera: carries out flights.
class BigWorldCameraTrans final : public Platform::Component {
public:
    // Starts a flight to the target's position and rotation; this ends a running flight. Calls onComplete on
    // arrival, or the callback of the ended flight if onComplete is empty.
    void SetTarget(const Platform::Weak<Platform::Transform>& target, const SafeAction<>& onComplete);
    bool IsFlying() const { return m_move.IsRunning(); }

private:
    Platform::ValueTween m_move, m_turn;
    SafeAction<> m_onArrival;
};

// On the main camera: moves it by swipes and pinches, and reports taps on buildings.
class BigWorldCamera final : public Platform::Component {
protected:
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;

private:
    void OnSwipte(const Platform::Gesture& gesture);
    void OnPinIn(const Platform::Gesture& gesture) { Zoom(gesture, -1); }  // fingers move towards each other
    void OnPinOut(const Platform::Gesture& gesture) { Zoom(gesture, 1); }
    void Zoom(const Platform::Gesture& gesture, float direction);  // direction: 1 moves closer, -1 away
    void OnTouchup(const Platform::Gesture&) { m_inZooming = false; }
    void ClickBuild(const Platform::Gesture& gesture);
    void MoveBy(const Platform::Vec3& step);
    bool IsFlying() const;

    Platform::Vec3 currentPos{0};  // Gestures change this position, and the camera glides there.
    // The camera's position and rotation in the last frame, to notice movements.
    Platform::Vec3 m_lastPosition{0};
    Platform::Quaternion m_lastRotation = Platform::noRotation;
    bool m_inZooming = false;  // until all fingers are lifted; swipes are ignored meanwhile
    bool m_wasFlyingLastFrame = false;
};

// Starts flights of the main camera, and enables gestures.
class BigWorldCameraManager final : public EngineCore::Singleton<BigWorldCameraManager> {
public:
    bool AddCamera();  // call before each flight; false if there is no main camera
    void SetBigWorldCameraEnable(bool enableGestures);  // taps are gestures, too
    // Flies to the target if the camera hasn't flown since the client started, and otherwise jumps there.
    // Calls onComplete on arrival.
    void SetTarget(const Platform::Weak<Platform::Transform>& target, const SafeAction<>& onComplete);
    void SetTargetCamera(const Platform::Weak<Platform::Transform>& target);  // always flies

private:
    void Fly(const Platform::Weak<Platform::Transform>& target, const SafeAction<>& onComplete);

    bool m_needTweener = true;  // until the first flight: SetTarget() must fly, not jump
    Platform::Weak<BigWorldCameraTrans> m_bigWorldCameraTrans;
};

}  // namespace QuarinGame
