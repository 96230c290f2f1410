#pragma once
#include <vector>

#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"
#include "platform/ValueTween.h"
#include "platform/pointer/Gestures.h"
#include "platform/render/Camera.h"

namespace QuarinGame {

// Limits the movement of the city's camera. Lies on the same object as the camera.
class BigWorldCameraParam final : public Platform::Component {
public:
    std::vector<Platform::Weak<Platform::SceneObject>>
        boxCollider;  // boundary planes, which face the allowed area
    bool IsOutBounds(const Platform::Vec3& place) const;
    void VisitFields(Platform::FieldVisitor& fields) override { fields("boxCollider", boxCollider); }
};

// Flies the camera on its object to a given position and rotation.
class BigWorldCameraTrans final : public Platform::Component {
public:
    void SetTarget(const Platform::Weak<Platform::Transform>& pose, const SafeAction<>& onComplete);
    bool IsFlying() const { return m_move.IsRunning(); }

private:
    Platform::ValueTween m_move, m_turn;
    SafeAction<> m_onArrival;
};

// Moves the camera on its object by swipes and pinches, and reports taps on buildings.
class BigWorldCamera final : public Platform::Component {
protected:
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;

private:
    void OnSwipte(const Platform::Gesture& gesture);
    void OnPinIn(const Platform::Gesture& gesture) { Zoom(gesture, -1); }
    void OnPinOut(const Platform::Gesture& gesture) { Zoom(gesture, 1); }
    void Zoom(const Platform::Gesture& gesture, float direction);
    void OnTouchup(const Platform::Gesture&) { m_inZooming = false; }
    void ClickBuild(const Platform::Gesture& gesture);
    void MoveBy(const Platform::Vec3& step);
    bool IsFlying() const;

    Platform::Vec3 currentPos{0};  // the camera glides there
    Platform::Vec3 m_lastPosition{0};
    Platform::Quaternion m_lastRotation = Platform::noRotation;
    bool m_inZooming = false;
    bool m_wasFlying = false;  // in the last frame
};

class BigWorldCameraManager final : public EngineCore::Singleton<BigWorldCameraManager> {
public:
    bool AddCamera();  // false without a main camera
    void SetBigWorldCameraEnable(bool enable);
    // Flies on the first call since the start of the client, later calls place the camera at once. The
    // scene's own view doesn't show all buildings, such as one that a new level has just unlocked.
    void SetTarget(const Platform::Weak<Platform::Transform>& pose, const SafeAction<>& onComplete);
    void SetTargetCamera(const Platform::Weak<Platform::Transform>& pose);  // always flies

private:
    void Fly(const Platform::Weak<Platform::Transform>& pose, const SafeAction<>& onComplete);

    bool m_needTweener = true;
    Platform::Weak<BigWorldCameraTrans> m_bigWorldCameraTrans;
};

}  // namespace QuarinGame
