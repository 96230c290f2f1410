#pragma once
#include <array>
#include <tuple>

#include "config/db/Record.h"

namespace QuarinGame {

// Values of ConfOfficer::profession: the page of the officers' window that lists the officer.
enum class ENUM_POLICE_TYPE {
    E_INVALID = -1,
    E_SPECIAL_POLICE,
    E_PATROL_MEN,
    E_INSPECTOR,
    E_BAU,
    E_CSI,
    E_FORENSIC
};

// Officers that a player can employ. quality: rarity, from 1 (N) to 4 (SSR). features: ids of ConfKeyWords.
// outsight: observation. secondGain: additional seconds for a search. vitConsume: the energy ("vit") that it
// costs. upGain columns: what each level above 1 adds to a value.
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

    static constexpr int32_t highestLevel = 10;  // The lowest is 0: not employed yet.
    int64_t SkillAt(int32_t level) const;        // id of a ConfSkill; 0: none
    // Returns the id of the ConfCombineFormula, with the props that the player needs to raise the officer to
    // this level, or to employ them (level 1). 0: none.
    int64_t FormulaTo(int32_t level) const;
    int32_t SecondsAt(int32_t level) const;  // additional seconds for a search with this officer
    int32_t EnergyAt(int32_t level) const;   // energy that a search with this officer costs

    // Sort key for lists of officers: employed ones (from level 1 on) first, then by quality and level, the
    // highest first.
    static std::tuple<bool, int32_t, int32_t, int64_t> SortKey(int64_t officer, int32_t level);
};

// The rank badges of the officers. The id is the officer's level.
struct ConfPoliceRankIcon : Record<ConfPoliceRankIcon, int32_t> {
    int32_t id;
    std::string icon;
    TABLE(conf_PoliceRankIcon, id, icon)
};

// Skills of officers and props. cd ("cooldown"): seconds until the skill of a prop can be used again. For an
// officer's skill, this time is `duration`. Not used: rate, occasion.
struct ConfSkill : Record<ConfSkill> {
    int64_t id;
    int32_t duration, cd, gain, rate, type, phase, occasion;
    std::string descs, name, icon;

    // Values of type, and the meaning of gain for each of them.
    enum Effect : int32_t {
        MoreSeconds = 1,    // additional seconds
        MorePerCent = 2,    // additional time, in per cent of the time that is left
        Hint = 11,          // number of items; for two or more, a light scans the scene for cd seconds
        AutoPick = 12,      // number of items that are found
        ClearSight = 13,    // seconds without fog or darkness
        PlainNames = 14,    // number of names that become readable
        MoreEnergy = 16,    // additional energy
        FullEnergy = 18,    // gain isn't used: fills up the energy
        EndlessEnergy = 19  // gain isn't used: searches cost no energy for `duration` seconds
    };
    // What happens when a skill is used. Types without an Effect do nothing, but some of them cool down.
    enum class Use { None, HelpsASearch, GivesEnergy, OnlyCoolsDown };
    static constexpr Use UseOf(int32_t type) {
        switch (static_cast<Effect>(type)) {  // no default: the compiler reports missing cases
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
    // Values of phase: who or what has the skill. In the bag, only meals can be used.
    enum Phase : int32_t { OfAnOfficer = 2, OfATool = 3, OfAMeal = 4 };

    TABLE(conf_Skill, id, descs, name, icon, duration, cd, gain, rate, type, phase, occasion)
};

// The props that the player needs to employ an officer or to raise the officer's level. Not used: outputId,
// outputCount, rate.
struct ConfCombineFormula : Record<ConfCombineFormula> {
    int64_t id, outputId, specialPropId4, specialPropId3, specialPropId2, specialPropId1, propId5, propId4,
        propId3, propId2, propId1;
    int32_t outputCount, rate, special4Count, special3Count, special2Count, special1Count;
    std::string descs, name;

    struct Ingredient {
        int64_t prop;
        int32_t count;
        bool isUsedUp;
    };
    static constexpr size_t toolCount = 5;
    // Five tools, which are needed once and kept, then four kinds of parts, which are used up.
    std::array<Ingredient, 9> Ingredients() const {  // an unused place has a count of 0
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

// Not used: the table Confetl has the experience that each level requires.
struct ConfExpToLevel : Record<ConfExpToLevel> {
    int64_t id, building;
    int32_t exp, level;
    std::vector<int64_t> rewardIds;
    std::vector<int32_t> rewardNums;
    TABLE(conf_ExpToLevel, id, building, rewardNums, rewardIds, exp, level)
};

}  // namespace QuarinGame
