#pragma once
#include "effects/PostEffectBehaviour.h"

namespace QuarinGame {

class GameCamera;

// Access to the game's cameras. The main camera belongs to the current scene: it is null between two scenes.
namespace CameraManager {

Platform::Weak<Platform::Camera> MainCamera();
Platform::Weak<Platform::Camera> UICamera();  // renders the windows
void ResetMainCamera();                       // makes it render only the scenery and the items to find

// The controller is the GameCamera component, which moves the main camera by gestures.
bool IsGameCameraControllerEnabled();
void EnableGameCameraController(bool enable);
// Disables the controller and returns it, for the caller to enable it again. Null if it was disabled already.
Platform::Weak<GameCamera> DisableGameCameraController();

// The post effects of the main camera. Null without a main camera.
Platform::Weak<PostEffectBehaviour> GetOrAddPostEffects();
template <class T>
Platform::Weak<T> GetPostFX(EffectType type) {
    auto effects = GetOrAddPostEffects();
    return effects ? effects->GetPostFX<T>(type) : Platform::Weak<T>();
}

}  // namespace CameraManager
}  // namespace QuarinGame
