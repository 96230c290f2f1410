#pragma once
#include <array>
#include <tuple>

#include "config/db/Record.h"

namespace QuarinGame {

// profession: the page of the officers' window on which one stands.
enum class ENUM_POLICE_TYPE {
    E_INVALID = -1,
    E_SPECIAL_POLICE,
    E_PATROL_MEN,
    E_INSPECTOR,
    E_BAU,
    E_CSI,
    E_FORENSIC
};

// The officers whom a player can employ. quality is 1 (N) to 4 (SSR); features are rows of KeyWords.
struct ConfOfficer : Record<ConfOfficer> {
    int64_t id, level10SkillId, up10Formula, level9SkillId, up9Formula, level8SkillId, up8Formula,
        level7SkillId, up7Formula, level6SkillId, up6Formula, level5SkillId, up5Formula, level4SkillId,
        up4Formula, level3SkillId, up3Formula, level2SkillId, up2Formula, skillId, unlockFormula;
    int32_t upGainSceneSceond, upGainSceneVit, upGainMemory, upGainAttention, upGainWillpower, upGainOutsight,
        secondGain, vitConsume, memory, attention, willpower, outsight, quality, profession;
    std::string hollowPortrait, icon, portrait, descs, name;
    std::vector<int32_t> features;
    TABLE(conf_Officer, id, upGainSceneSceond, upGainSceneVit, hollowPortrait, level10SkillId, up10Formula,
          level9SkillId, up9Formula, level8SkillId, up8Formula, level7SkillId, up7Formula, level6SkillId,
          up6Formula, level5SkillId, up5Formula, level4SkillId, up4Formula, level3SkillId, up3Formula,
          level2SkillId, up2Formula, skillId, unlockFormula, upGainMemory, upGainAttention, upGainWillpower,
          upGainOutsight, secondGain, vitConsume, memory, attention, willpower, outsight, quality, features,
          profession, icon, portrait, descs, name)

    static constexpr int32_t highestLevel = 10;  // 0: not employed yet
    int64_t SkillAt(int32_t level) const;        // 0: none
    int64_t FormulaTo(int32_t level) const;      // 1 is to be employed; 0 when there is no such step
    int32_t SecondsAt(int32_t level) const;      // how much longer a search may take with him
    int32_t EnergyAt(int32_t level) const;       // what that costs

    // Their order in lists: who is employed (from level 1 on) comes first, then who is of higher quality,
    // then of a higher level.
    static std::tuple<bool, int32_t, int32_t, int64_t> Place(int64_t officer, int32_t level);
};

// The badge of each rank, by the officer's level.
struct ConfPoliceRankIcon : Record<ConfPoliceRankIcon, int32_t> {
    int32_t id;
    std::string icon;
    TABLE(conf_PoliceRankIcon, id, icon)
};

// What officers and props can do. Whoever did it rests for cd seconds, and an officer for the duration, too.
// One whose cd is longer than the pause between two helps would end all helping.
struct ConfSkill : Record<ConfSkill> {
    int64_t id;
    int32_t duration, cd, gain, rate, type, phase, occasion;
    std::string descs, name, icon;

    // type, and what gain says of it.
    enum Effect : int32_t {
        MoreSeconds = 1,    // how many
        MorePerCent = 2,    // of the seconds that are left
        Hint = 11,          // how many things; from two on they glow for cd seconds
        AutoPick = 12,      // how many things are found
        ClearSight = 13,    // for how many seconds there is neither fog nor darkness
        PlainNames = 14,    // how many names can be read again
        MoreEnergy = 16,    // how much
        FullEnergy = 18,    // nothing
        EndlessEnergy = 19  // nothing; it lasts for the duration, in seconds
    };
    enum class Use { None, HelpsASearch, GivesEnergy, OnlyCoolsDown };
    static constexpr Use UseOf(int32_t type) {
        switch (static_cast<Effect>(type)) {  // the compiler names the one that is forgotten here
            case MoreSeconds:
            case MorePerCent:
            case Hint:
            case AutoPick:
            case ClearSight:
            case PlainNames:
                return Use::HelpsASearch;
            case MoreEnergy:
            case FullEnergy:
            case EndlessEnergy:
                return Use::GivesEnergy;
        }
        bool onlyCoolsDown = (type >= 3 && type <= 10) || type == 15 || type == 17;
        return onlyCoolsDown ? Use::OnlyCoolsDown : Use::None;
    }
    // phase: whose skill it is. Only meals are used from the bag.
    enum Phase : int32_t { OfAnOfficer = 2, OfATool = 3, OfAMeal = 4 };

    TABLE(conf_Skill, id, descs, name, icon, duration, cd, gain, rate, type, phase, occasion)
};

// What it takes to employ an officer, or to raise one by a level.
struct ConfCombineFormula : Record<ConfCombineFormula> {
    int64_t id, outputId, specialPropId4, specialPropId3, specialPropId2, specialPropId1, propId5, propId4,
        propId3, propId2, propId1;
    int32_t outputCount, rate, special4Count, special3Count, special2Count, special1Count;
    std::string descs, name;

    // Five tools, of which one is enough for ever, and then four kinds of parts, which are used up.
    struct Ingredient {
        int64_t prop;
        int32_t count;
        bool isUsedUp;
    };
    static constexpr size_t tools = 5;
    std::array<Ingredient, 9> Ingredients() const {
        return {{{propId1, propId1 > 0, false},
                 {propId2, propId2 > 0, false},
                 {propId3, propId3 > 0, false},
                 {propId4, propId4 > 0, false},
                 {propId5, propId5 > 0, false},
                 {specialPropId1, special1Count, true},
                 {specialPropId2, special2Count, true},
                 {specialPropId3, special3Count, true},
                 {specialPropId4, special4Count, true}}};
    }
    TABLE(conf_CombineFormula, id, outputCount, outputId, rate, special4Count, specialPropId4, special3Count,
          specialPropId3, special2Count, specialPropId2, special1Count, specialPropId1, propId5, propId4,
          propId3, propId2, propId1, descs, name)
};

// Nobody reads this: what a level takes stands in etl.
struct ConfExpToLevel : Record<ConfExpToLevel> {
    int64_t id, building;
    int32_t exp, level;
    std::vector<int64_t> rewardIds;
    std::vector<int32_t> rewardNums;
    TABLE(conf_ExpToLevel, id, building, rewardNums, rewardIds, exp, level)
};

}  // namespace QuarinGame
