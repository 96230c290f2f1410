#pragma once
#include "effects/PostEffectBehaviour.h"

namespace QuarinGame {

class GameCamera;

// The cameras of the game. The main one belongs to the scene: between two scenes there is none.
namespace CameraManager {

Platform::Weak<Platform::Camera> MainCamera();
Platform::Weak<Platform::Camera> UICamera();  // of the windows
void ResetMainCamera();                       // it sees a scene and what can be found in it, and nothing else

// Whether the player may look around with the main camera.
bool IsGameCameraControllerEnabled();
void EnableGameCameraController(bool enable);
// Disables the controller and returns it, for the caller to enable it again. Null if it was disabled already.
Platform::Weak<GameCamera> HoldGameCamera();

// The main camera's effects, which it gets if it has none; none without a main camera.
Platform::Weak<PostEffectBehaviour> PostEffects();
template <class T>
Platform::Weak<T> GetPostFX(EffectType type) {
    auto effects = PostEffects();
    return effects ? effects->GetPostFX<T>(type) : Platform::Weak<T>();
}

}  // namespace CameraManager
}  // namespace QuarinGame
