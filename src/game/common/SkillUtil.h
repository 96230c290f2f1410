#pragma once
#include <cstdint>
#include <string>

#include "config/tables/OfficerTables.h"

namespace QuarinGame {

// An officer's skill by level.
namespace SkillTools {
int64_t GetSkillIdByLevel(const ConfOfficer& officer, int32_t level);  // past the last level: the last skill
}
namespace SkillUtil {
bool GetCurLevelSkillIconAndDesc(int64_t officerId, int32_t lvl, std::string& icon, std::string& desc);
// What a search gains by this officer, and what it costs.
std::string GetTimeAndCost(const ConfOfficer& officer, int32_t level);
// What gets better with the level that follows this one; the first one is that of whoever joins.
std::string GetNextGain(const ConfOfficer& officer, int32_t level);
}  // namespace SkillUtil

}  // namespace QuarinGame
