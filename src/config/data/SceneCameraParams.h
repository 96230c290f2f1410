#pragma once
#include "platform/Component.h"
#include "platform/render/BoxCollider.h"
#include "platform/render/Camera.h"

namespace QuarinGame {

// On the main camera of a search scene: how far it can turn and zoom.
class SceneCameraParams final : public Platform::Component {
public:
    float ZNear = 0;  // the greatest z that the camera reaches by zooming in
    // Boxes at the edges of the scene. The camera stops turning when one comes into view.
    Platform::Weak<Platform::SceneObject> SceneLeftEdgeObject, SceneRightEdgeObject, SceneUpEdgeObject,
        SceneBottonEdgeObject;
    // The camera looks at it when the scene starts.
    Platform::Weak<Platform::SceneObject> SceneCenterTransform;

    Platform::Box SceneLeftBounds() const { return BoundsOf(SceneLeftEdgeObject); }
    Platform::Box SceneRightBounds() const { return BoundsOf(SceneRightEdgeObject); }
    Platform::Box SceneUpBounds() const { return BoundsOf(SceneUpEdgeObject); }
    Platform::Box SceneDownBounds() const { return BoundsOf(SceneBottonEdgeObject); }

    // Position and rotation of the camera when the scene starts.
    Platform::Vec3 CameraOriginPoint{0}, CameraOriginDirection{0, 0, 1};
    Platform::Quaternion CameraOriginRotation = Platform::noRotation;
    // The point straight ahead of the camera whose z is ZNear.
    Platform::Vec3 CameraNearsetPosition{0};
    float ZFar() const { return CameraOriginPoint.z; }  // the limit for zooming out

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
