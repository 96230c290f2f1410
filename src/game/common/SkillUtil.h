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
}  // namespace SkillUtil

}  // namespace QuarinGame
