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
    // A camera that looks sideways doesn't get closer to the scene by moving forward.
    Vec3 forward = transform->Forward();
    bool canGetCloser = std::abs(forward.z) > 1e-5f;
    CameraNearsetPosition =
        CameraOriginPoint + (canGetCloser ? forward * ((ZNear - CameraOriginPoint.z) / forward.z) : Vec3(0));
}

Box SceneCameraParams::BoundsOf(const Weak<SceneObject>& edge) {
    auto box = edge ? edge->Get<BoxCollider>() : Weak<BoxCollider>();
    // Without an edge there is no limit on that side: this box is never in view.
    constexpr float farAway = 1e6f;
    return box ? box->WorldBounds() : Box{Vec3(farAway), Vec3(farAway)};
}

}  // namespace QuarinGame
