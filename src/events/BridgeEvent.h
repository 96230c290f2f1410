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
// A scene can't be entered, after the present one was left: the player has to go elsewhere.
inline constinit SafeAction<const std::string& /*scene*/> OnSceneBroken;

}  // namespace EngineCore::EngineCoreEvents::BridgeEvent
