#pragma once
#include <string>

#include "events/SafeAction.h"

namespace QuarinGame {

class EntityBase;
class EffectEntity;

namespace GameEvents::SceneEvents {

inline constinit SafeAction<> OnEnterScene;
inline constinit SafeAction<> OnLeaveScene;
inline constinit SafeAction<Platform::Weak<EntityBase>> RemoveEntity;
inline constinit SafeFunc<const std::string& /*effect*/, Platform::Weak<EffectEntity>> AddLazyEffectToScene;
inline constinit SafeAction<const std::string& /*scene*/> OnEnterTalkScene;
inline constinit SafeAction<> OnLeaveTalkScene;

}  // namespace GameEvents::SceneEvents
}  // namespace QuarinGame
