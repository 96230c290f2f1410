#pragma once
#include "platform/SceneObject.h"

namespace EngineCore {

// Plays the tweens for showing (or hiding) of an object and its descendants, and stops those for the
// opposite. Returns the time until the last tween ends, in seconds.
float PlayShowTweens(const Platform::SceneObject& object);
float PlayHideTweens(const Platform::SceneObject& object);

}  // namespace EngineCore
