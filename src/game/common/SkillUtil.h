#pragma once
#include <cstdint>
#include <string>

#include "config/tables/OfficerTables.h"

namespace QuarinGame {

// An officer's skill by level.
namespace SkillTools {
int64_t GetSkillIdByLevel(const ConfOfficer& officer, int32_t level);  // levels outside 1 to 10 count as 10
}
namespace SkillUtil {
bool GetCurLevelSkillIconAndDesc(int64_t officerId, int32_t lvl, std::string& icon, std::string& desc);
}  // namespace SkillUtil

}  // namespace QuarinGame
