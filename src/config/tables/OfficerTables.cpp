#include "config/tables/OfficerTables.h"

#include <algorithm>

namespace QuarinGame {

int64_t ConfOfficer::SkillAt(int32_t level) const {
    const int64_t skills[] = {skillId,       skillId,       level2SkillId, level3SkillId,
                              level4SkillId, level5SkillId, level6SkillId, level7SkillId,
                              level8SkillId, level9SkillId, level10SkillId};
    return level >= 0 && level <= highestLevel ? skills[level] : 0;
}

int64_t ConfOfficer::FormulaTo(int32_t level) const {
    const int64_t formulas[] = {unlockFormula, up2Formula, up3Formula, up4Formula, up5Formula,
                                up6Formula,    up7Formula, up8Formula, up9Formula, up10Formula};
    return level >= 1 && level <= highestLevel ? formulas[level - 1] : 0;
}

int32_t ConfOfficer::ExtraSecondsAt(int32_t level) const {
    return secondGain + std::max(0, level - 1) * upGainSceneSceond;
}
int32_t ConfOfficer::EnergyCostAt(int32_t level) const {
    return std::max(0, vitConsume + std::max(0, level - 1) * upGainSceneVit);
}

std::tuple<bool, int32_t, int32_t, int64_t> ConfOfficer::SortKey(int64_t officerId, int32_t level) {
    auto* row = Get(officerId);
    return {level < 1, row ? -row->quality : 0, -level, officerId};
}

}  // namespace QuarinGame
