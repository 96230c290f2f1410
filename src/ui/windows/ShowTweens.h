#pragma once
#include "platform/SceneObject.h"

namespace EngineCore {

// Plays what moves below an object when it is shown, and when it is hidden. Each puts an end to the other,
// and gives the seconds until the last tween ends.
float PlayShowTweens(const Platform::SceneObject& object);
float PlayHideTweens(const Platform::SceneObject& object);

}  // namespace EngineCore
