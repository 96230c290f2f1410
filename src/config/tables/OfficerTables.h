#pragma once
#include "config/db/Record.h"

namespace QuarinGame {

// The officers whom a player can employ.
struct ConfOfficer : Record<ConfOfficer> {
    int64_t id, level10SkillId, up10Formula, level9SkillId, up9Formula, level8SkillId, up8Formula,
        level7SkillId, up7Formula, level6SkillId, up6Formula, level5SkillId, up5Formula, level4SkillId,
        up4Formula, level3SkillId, up3Formula, level2SkillId, up2Formula, skillId, unlockFormula;
    int32_t upGainSceneSceond, upGainSceneVit, upGainMemory, upGainAttention, upGainWillpower, upGainOutsight,
        secondGain, vitConsume, memory, attention, willpower, outsight, quality, profession;
    std::string hollowPortrait, icon, portrait, descs, name;
    std::vector<int32_t> features;
    TABLE("Officer", id, upGainSceneSceond, upGainSceneVit, hollowPortrait, level10SkillId, up10Formula,
          level9SkillId, up9Formula, level8SkillId, up8Formula, level7SkillId, up7Formula, level6SkillId,
          up6Formula, level5SkillId, up5Formula, level4SkillId, up4Formula, level3SkillId, up3Formula,
          level2SkillId, up2Formula, skillId, unlockFormula, upGainMemory, upGainAttention, upGainWillpower,
          upGainOutsight, secondGain, vitConsume, memory, attention, willpower, outsight, quality, features,
          profession, icon, portrait, descs, name)

    static constexpr int32_t highestLevel = 10;  // 0: not employed yet
    int64_t SkillAt(int32_t level) const;        // 0: none
    int64_t FormulaTo(int32_t level) const;      // 1 is to be employed; 0 when there is no such step
};

// The badge of each rank, by the officer's level.
struct ConfPoliceRankIcon : Record<ConfPoliceRankIcon, int32_t> {
    int32_t id;
    std::string icon;
    TABLE("PoliceRankIcon", id, icon)
};

// What officers and props can do in a search scene. cd is in seconds; the unit of gain depends on the type.
struct ConfSkill : Record<ConfSkill> {
    int64_t id;
    int32_t duration, cd, gain, rate, type, phase, occasion;
    std::string descs, name, icon;
    TABLE("Skill", id, descs, name, icon, duration, cd, gain, rate, type, phase, occasion)
};

// What it takes to employ an officer, or to raise one by a level.
struct ConfCombineFormula : Record<ConfCombineFormula> {
    int64_t id, outputId, specialPropId4, specialPropId3, specialPropId2, specialPropId1, propId5, propId4,
        propId3, propId2, propId1;
    int32_t outputCount, rate, special4Count, special3Count, special2Count, special1Count;
    std::string descs, name;
    TABLE("CombineFormula", id, outputCount, outputId, rate, special4Count, specialPropId4, special3Count,
          specialPropId3, special2Count, specialPropId2, special1Count, specialPropId1, propId5, propId4,
          propId3, propId2, propId1, descs, name)
};

struct ConfExpToLevel : Record<ConfExpToLevel> {
    int64_t id, building;
    int32_t exp, level;
    std::vector<int64_t> rewardIds;
    std::vector<int32_t> rewardNums;
    TABLE("ExpToLevel", id, building, rewardNums, rewardIds, exp, level)
};

}  // namespace QuarinGame
