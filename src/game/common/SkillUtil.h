#pragma once
#include <cstdint>
#include <string>

#include "config/tables/OfficerTables.h"

namespace QuarinGame {

// The skill that an officer has at a level.
namespace SkillTools {
int64_t GetSkillIdByLevel(const ConfOfficer& officer, int32_t level);  // levels outside 1 to 10 count as 10
}
namespace SkillUtil {
// Level 0, an officer who isn't employed yet, counts as 1. False if the officer has no skill at this level.
bool GetCurLevelSkillIconAndDesc(int64_t officerId, int32_t lvl, std::string& icon, std::string& desc);
}  // namespace SkillUtil

}  // namespace QuarinGame
