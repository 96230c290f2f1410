#pragma once
#include "platform/Component.h"
#include "platform/render/BoxCollider.h"
#include "platform/render/Camera.h"

namespace QuarinGame {

// A component of the main camera in a search scene: how far the camera can turn and zoom. The camera looks in
// the direction of increasing z.
class SceneCameraParams final : public Platform::Component {
public:
    float ZNear = 0;  // the greatest z that the camera reaches by zooming in
    // Boxes at the edges of the scene. The camera stops turning when one comes into view.
    Platform::Weak<Platform::SceneObject> SceneLeftEdgeObject, SceneRightEdgeObject, SceneUpEdgeObject,
        SceneBottonEdgeObject;
    // The object at which the camera looks when the scene starts.
    Platform::Weak<Platform::SceneObject> SceneCenterTransform;

    Platform::Box SceneLeftBounds() const { return BoundsOf(SceneLeftEdgeObject); }
    Platform::Box SceneRightBounds() const { return BoundsOf(SceneRightEdgeObject); }
    Platform::Box SceneUpBounds() const { return BoundsOf(SceneUpEdgeObject); }
    Platform::Box SceneDownBounds() const { return BoundsOf(SceneBottonEdgeObject); }

    // Where the camera is, and where it looks, when the scene starts.
    Platform::Vec3 CameraOriginPoint{0}, CameraOriginDirection{0, 0, 1};
    Platform::Quaternion CameraOriginRotation = Platform::noRotation;
    // Where the camera is when it is fully zoomed in: straight ahead of its first position, at z = ZNear.
    Platform::Vec3 CameraNearsetPosition{0};
    float ZFar() const { return CameraOriginPoint.z; }  // the z to which the camera can zoom out

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Awake() override;

private:
    static Platform::Box BoundsOf(const Platform::Weak<Platform::SceneObject>& edge);
};

// A component of the doors in search scenes. Doors are objects with the tag "sceneDoor".
class SceneDoorCamera final : public Platform::Component {
public:
    Platform::Weak<Platform::Camera> m_camera;  // shows the room behind the door

    void VisitFields(Platform::FieldVisitor& fields) override { fields("m_camera", m_camera); }
};

}  // namespace QuarinGame
