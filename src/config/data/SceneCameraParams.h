#pragma once
#include "platform/Component.h"
#include "platform/render/BoxCollider.h"
#include "platform/render/Camera.h"

namespace QuarinGame {

// On the main camera of a search scene: how far it may turn and come closer.
class SceneCameraParams final : public Platform::Component {
public:
    float ZNear = 0;  // the greatest z that zooming in may reach
    // Boxes along the picture's edges, and behind it; the camera stops where it meets one.
    Platform::Weak<Platform::SceneObject> SceneLeftEdgeObject, SceneRightEdgeObject, SceneUpEdgeObject,
        SceneBottonEdgeObject;
    Platform::Weak<Platform::SceneObject> SceneCenterTransform;  // looked at from the start

    Platform::Box SceneLeftBounds() const { return BoundsOf(SceneLeftEdgeObject); }
    Platform::Box SceneRightBounds() const { return BoundsOf(SceneRightEdgeObject); }
    Platform::Box SceneUpBounds() const { return BoundsOf(SceneUpEdgeObject); }
    Platform::Box SceneDownBounds() const { return BoundsOf(SceneBottonEdgeObject); }

    // Where the camera stood, and how it was turned, when the scene began.
    Platform::Vec3 CameraOriginPoint{0}, CameraOriginDirection{0, 0, 1};
    Platform::Quaternion CameraOriginRotation = Platform::noRotation;
    // The point straight ahead whose z is ZNear.
    Platform::Vec3 CameraNearsetPosition{0};
    float ZFar() const { return CameraOriginPoint.z; }  // zooming out ends here

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Awake() override;

private:
    static Platform::Box BoundsOf(const Platform::Weak<Platform::SceneObject>& edge);
};

// On a door of a search scene (tag "sceneDoor"): the camera that shows the room behind it.
class SceneDoorCamera final : public Platform::Component {
public:
    Platform::Weak<Platform::Camera> m_camera;

    void VisitFields(Platform::FieldVisitor& fields) override { fields("m_camera", m_camera); }
};

}  // namespace QuarinGame
