#include "game/search/CameraManager.h"

#include "platform/SceneObject.h"
#include "ui/windows/FrameMgr.h"

namespace QuarinGame::CameraManager {

using namespace Platform;

Weak<Camera> MainCamera() { return Camera::Main(); }
Weak<Camera> UICamera() { return EngineCore::FrameMgr::Instance().UICamera(); }
void ResetMainCamera() {
    if (auto camera = MainCamera()) camera->mask = {1u << Layers::standard | 1u << Layers::sceneTarget};
}

}  // namespace QuarinGame::CameraManager
