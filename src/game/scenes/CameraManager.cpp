#include "game/scenes/CameraManager.h"

#include "engine/kernel/GameObjectUtil.h"
#include "game/scenes/GameCamera.h"
#include "platform/SceneObject.h"
#include "ui/windows/FrameMgr.h"

namespace QuarinGame::CameraManager {

using namespace Platform;
using EngineCore::GameObjectUtil::GetOrAddComponent;

Weak<Camera> MainCamera() { return Camera::Main(); }
Weak<Camera> UICamera() { return EngineCore::FrameMgr::Instance().UICamera(); }
void ResetMainCamera() {
    if (auto camera = MainCamera())
        camera->visibleLayers = {1u << LayerDefine::standard | 1u << LayerDefine::SceneTargetObjectLayer};
}

bool IsGameCameraControllerEnabled() {
    auto camera = MainCamera();
    auto controller = camera ? camera->Owner()->Get<GameCamera>() : Weak<GameCamera>();
    return controller && controller->IsEnabled();
}
Weak<GameCamera> DisableGameCameraController() {
    if (!IsGameCameraControllerEnabled()) return {};
    EnableGameCameraController(false);
    return MainCamera()->Owner()->Get<GameCamera>();
}
void EnableGameCameraController(bool enable) {
    if (auto camera = MainCamera()) GetOrAddComponent<GameCamera>(camera->Owner())->SetEnabled(enable);
}

Weak<PostEffectBehaviour> GetOrAddPostEffects() {
    auto camera = MainCamera();
    return camera ? GetOrAddComponent<PostEffectBehaviour>(camera->Owner()) : Weak<PostEffectBehaviour>();
}

}  // namespace QuarinGame::CameraManager
