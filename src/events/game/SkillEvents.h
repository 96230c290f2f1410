#pragma once
#include <cstdint>

#include "events/SafeAction.h"

// Skills of props and officers. The carrier of a prop's skill is the prop.
namespace QuarinGame::GameEvents::Skill_Event {

inline constinit SafeAction<int64_t /*carrier*/> OnSkillFinish;  // the server has agreed
inline constinit SafeAction<int64_t /*carrier*/> OnSkillReset;   // it ended, or its request failed
inline constinit SafeAction<int64_t /*carrier*/> OnSkillCDOver;
inline constinit SafeAction<int64_t /*carrier*/> OnSkillError;
inline constinit SafeAction<int64_t /*carrier*/, bool> OnHeroSKillResult;
inline constinit SafeAction<> OnUnlimitedVitSkillStart;

}  // namespace QuarinGame::GameEvents::Skill_Event
