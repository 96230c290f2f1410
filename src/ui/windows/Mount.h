#pragma once
#include "platform/SceneObject.h"

namespace EngineCore {

class GameUIComponent;

// Lays an object that was fetched for a widget in its middle; none when the asset is no object.
Platform::Weak<Platform::SceneObject> Mount(const Platform::Ref<Platform::Object>& asset,
                                            const GameUIComponent& widget);

}  // namespace EngineCore
