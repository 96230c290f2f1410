#include "game/common/SkillUtil.h"

#include <algorithm>

#include "client/services/LocalizeModule.h"

namespace QuarinGame {

int64_t SkillTools::GetSkillIdByLevel(const ConfOfficer& officer, int32_t level) {
    return officer.SkillAt(level >= 1 && level <= ConfOfficer::highestLevel ? level
                                                                            : ConfOfficer::highestLevel);
}

bool SkillUtil::GetCurLevelSkillIconAndDesc(int64_t officerId, int32_t lvl, std::string& icon,
                                            std::string& desc) {
    icon = desc = "";
    auto* officer = ConfOfficer::Get(officerId);
    if (!officer || lvl < 0 || lvl > ConfOfficer::highestLevel) return false;
    auto* skill = ConfSkill::Get(SkillTools::GetSkillIdByLevel(*officer, std::max(lvl, 1)));
    if (!skill) return false;
    icon = skill->icon;
    desc = LocalizeModule::GetString(skill->descs);
    return true;
}

}  // namespace QuarinGame
