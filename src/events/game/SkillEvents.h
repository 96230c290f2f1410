#pragma once
#include <cstdint>

#include "events/SafeAction.h"

// Skills of props and officers. The carrier is the id of the prop or officer that has the skill.
namespace QuarinGame::GameEvents::Skill_Event {

inline constinit SafeAction<int64_t /*carrier*/> OnSkillFinish;  // the server has accepted its use
inline constinit SafeAction<int64_t /*carrier*/> OnSkillReset;   // its effect ended, or its request failed
inline constinit SafeAction<int64_t /*carrier*/> OnSkillCDOver;
inline constinit SafeAction<int64_t /*carrier*/> OnSkillError;
inline constinit SafeAction<int64_t /*carrier*/, bool> OnHeroSKillResult;
inline constinit SafeAction<> OnUnlimitedVitSkillStart;

}  // namespace QuarinGame::GameEvents::Skill_Event
