#pragma once
#include "platform/SceneObject.h"

namespace EngineCore {

class GameUIComponent;

// Places an instantiated prefab at the centre of a widget. Null if the asset is no scene object.
Platform::Weak<Platform::SceneObject> Mount(const Platform::Ref<Platform::Object>& asset,
                                            const GameUIComponent& widget);

}  // namespace EngineCore
