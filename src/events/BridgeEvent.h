#pragma once
#include <string>

#include "events/SafeAction.h"

namespace Platform {
class SceneObject;
class Component;
}  // namespace Platform

// Requests of the engine to the game's root object and session.
namespace EngineCore::EngineCoreEvents::BridgeEvent {

inline constinit SafeFunc<Platform::Weak<Platform::SceneObject>> GetGameRootObject;
inline constinit SafeFunc<Platform::Weak<Platform::Component>> GetGameRootBehaviour;
inline constinit SafeFunc<std::string> GetServerAddress;
// A scene or window that the player is opening can't be loaded. The player must log in again.
inline constinit SafeAction<const std::string& /*name*/> OnAssetBroken;

}  // namespace EngineCore::EngineCoreEvents::BridgeEvent
