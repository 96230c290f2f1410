#include "config/data/SceneCameraParams.h"

#include "platform/SceneObject.h"

using namespace Platform;

namespace QuarinGame {

REGISTER_COMPONENT(SceneCameraParams)
REGISTER_COMPONENT(SceneDoorCamera)

void SceneCameraParams::VisitFields(FieldVisitor& fields) {
    fields("ZNear", ZNear);
    fields("SceneLeftEdgeObject", SceneLeftEdgeObject);
    fields("SceneRightEdgeObject", SceneRightEdgeObject);
    fields("SceneUpEdgeObject", SceneUpEdgeObject);
    fields("SceneBottonEdgeObject", SceneBottonEdgeObject);
    fields("SceneCenterTransform", SceneCenterTransform);
}

void SceneCameraParams::Awake() {
    auto transform = GetTransform();
    CameraOriginPoint = transform->Position();
    if (SceneCenterTransform) {
        transform->LookAt(SceneCenterTransform->GetTransform()->Position());
        CameraOriginDirection = transform->Forward();
        CameraOriginRotation = transform->Rotation();
    }
    // Zooming in moves the camera forward until its z is ZNear. If it looks sideways, it can't zoom in, since
    // z wouldn't change.
    Vec3 forward = transform->Forward();
    bool canZoomIn = std::abs(forward.z) > 1e-5f;
    CameraNearsetPosition =
        CameraOriginPoint + (canZoomIn ? forward * ((ZNear - CameraOriginPoint.z) / forward.z) : Vec3(0));
}

Box SceneCameraParams::BoundsOf(const Weak<SceneObject>& edge) {
    auto box = edge ? edge->Get<BoxCollider>() : Weak<BoxCollider>();
    // The camera stops turning when this box comes into view. Without an edge object there is no limit: the
    // box is so far away that it is never in view.
    constexpr float farAway = 1e6f;
    return box ? box->WorldBounds() : Box{Vec3(farAway), Vec3(farAway)};
}

}  // namespace QuarinGame
