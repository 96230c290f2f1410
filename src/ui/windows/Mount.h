#pragma once
#include "platform/SceneObject.h"

namespace EngineCore {

class GameUIComponent;

// Makes an instantiated prefab a child of a widget, at its centre. Returns null if the asset is no scene
// object.
Platform::Weak<Platform::SceneObject> Mount(const Platform::Ref<Platform::Object>& asset,
                                            const GameUIComponent& widget);

}  // namespace EngineCore
