#pragma once
#include <vector>

#include "platform/pointer/Gestures.h"
#include "ui/windows/BasicWidgets.h"

namespace QuarinGame {

// The doors of a search scene: tapping one switches to the camera behind it, and the back button returns.
class GameMutilCameraSystem final : public Platform::Object {
public:
    explicit GameMutilCameraSystem(const Platform::Weak<EngineCore::GameButton>& back) : m_btnBack(back) {}
    void OnShow();
    void OnHide();

    // Where to show a mark for a thing: on the door if the thing is behind a closed one.
    static Platform::Vec3 WhereToPoint(const Platform::Vec3& place);

private:
    void OnTouchScreen(const Platform::Gesture& gesture);
    void TurnViewTo(const Platform::Vec3& place);
    void BtnBck();
    void LookThrough(const Platform::Weak<Platform::Camera>& camera);

    Platform::Weak<EngineCore::GameButton> m_btnBack;
    Platform::Weak<Platform::Camera> m_mainCamera, m_currentCamera;
    Platform::Weak<Platform::SceneObject> m_currentObj;  // The open door; null in the main view.
};

}  // namespace QuarinGame
