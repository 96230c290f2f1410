#pragma once
#include <vector>

#include "platform/pointer/Gestures.h"
#include "ui/windows/BasicWidgets.h"

namespace QuarinGame {

// The doors of a search scene: tapping one switches to the camera behind it, and the back button returns.
class GameMutilCameraSystem final : public Platform::Object {
public:
    explicit GameMutilCameraSystem(const Platform::Weak<EngineCore::GameButton>& btnBack)
        : m_btnBack(btnBack) {}
    void OnShow();
    void OnHide();

    // Where to show the hint for an item at this position: on the door if the item is behind a closed one.
    static Platform::Vec3 HintPositionFor(const Platform::Vec3& position);

private:
    void OnTouchScreen(const Platform::Gesture& gesture);
    void TurnViewTo(const Platform::Vec3& position);
    void BtnBck();  // returns to the main camera
    void SwitchTo(const Platform::Weak<Platform::Camera>& camera);

    Platform::Weak<EngineCore::GameButton> m_btnBack;
    Platform::Weak<Platform::Camera> m_mainCamera, m_currentCamera;
    Platform::Weak<Platform::SceneObject> m_currentObj;  // The open door; null in the main view.
};

}  // namespace QuarinGame
