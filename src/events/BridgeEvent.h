#pragma once
#include <string>

#include "events/SafeAction.h"

namespace Platform {
class SceneObject;
class Component;
}  // namespace Platform

// What the engine asks of the game's root and session.
namespace EngineCore::EngineCoreEvents::BridgeEvent {

inline constinit SafeFunc<Platform::Weak<Platform::SceneObject>> GetGameRootObject;
inline constinit SafeFunc<Platform::Weak<Platform::Component>> GetGameRootBehaviour;
inline constinit SafeFunc<std::string> GetServerAddress;
// A scene or a window to which the player is on his way can't be read: he has to go elsewhere.
inline constinit SafeAction<const std::string& /*name*/> OnAssetBroken;

}  // namespace EngineCore::EngineCoreEvents::BridgeEvent
