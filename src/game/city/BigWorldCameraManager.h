#pragma once
#include <vector>

#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"
#include "platform/ValueTween.h"
#include "platform/pointer/Gestures.h"
#include "platform/render/Camera.h"

namespace QuarinGame {

// On the main camera: limits its movement in the city.
class BigWorldCameraParam final : public Platform::Component {
public:
    // Boundary planes. Their forward directions point into the allowed area.
    std::vector<Platform::Weak<Platform::SceneObject>> boxCollider;
    bool IsOutBounds(const Platform::Vec3& position) const;
    void VisitFields(Platform::FieldVisitor& fields) override { fields("boxCollider", boxCollider); }
};

// On the main camera: flies it to a given position and rotation.
class BigWorldCameraTrans final : public Platform::Component {
public:
    // Calls onComplete on arrival. If onComplete is empty and this call interrupts a flight, it keeps that
    // flight's callback and calls it on arrival.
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
    void OnPinIn(const Platform::Gesture& gesture) { Zoom(gesture, -1); }  // fingers move together
    void OnPinOut(const Platform::Gesture& gesture) { Zoom(gesture, 1); }
    void Zoom(const Platform::Gesture& gesture, float direction);  // direction: 1 moves closer, -1 away
    void OnTouchup(const Platform::Gesture&) { m_inZooming = false; }
    void ClickBuild(const Platform::Gesture& gesture);
    void MoveBy(const Platform::Vec3& step);
    bool IsFlying() const;

    Platform::Vec3 currentPos{0};  // Gestures change this position, and the camera glides there.
    // The position and rotation of the camera in the last frame.
    Platform::Vec3 m_lastPosition{0};
    Platform::Quaternion m_lastRotation = Platform::noRotation;
    bool m_inZooming = false;  // until all fingers are lifted; swipes are ignored meanwhile
    bool m_wasFlyingLastFrame = false;
};

// Moves the city's camera to buildings.
class BigWorldCameraManager final : public EngineCore::Singleton<BigWorldCameraManager> {
public:
    // Adds the component that flies the main camera. Call before SetTarget() and SetTargetCamera(). False if
    // there is no main camera.
    bool AddCamera();
    void SetBigWorldCameraEnable(bool enable);  // enables gestures and taps
    // Flies to the target if that is the first flight since the start of the client. Otherwise moves the
    // camera there at once. Calls onComplete on arrival.
    void SetTarget(const Platform::Weak<Platform::Transform>& target, const SafeAction<>& onComplete);
    void SetTargetCamera(const Platform::Weak<Platform::Transform>& target);  // always flies

private:
    void Fly(const Platform::Weak<Platform::Transform>& target, const SafeAction<>& onComplete);

    bool m_needTweener = true;  // until the first flight; SetTarget() only flies if it is set
    Platform::Weak<BigWorldCameraTrans> m_bigWorldCameraTrans;
};

}  // namespace QuarinGame
