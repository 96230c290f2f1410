#pragma once
#include <array>
#include <tuple>

#include "config/db/Record.h"

// In a search, the player finds hidden items in a scene before the time is up. This costs energy ("vit"). The
// player's officers help, and so do props: things that the player owns and can use.
namespace QuarinGame {

// Values of ConfOfficer::profession. The officers' window has a page for each.
enum class ENUM_POLICE_TYPE {
    E_INVALID = -1,
    E_SPECIAL_POLICE,
    E_PATROL_MEN,
    E_INSPECTOR,
    E_BAU,  // behavioural analysis unit
    E_CSI,  // crime scene investigation
    E_FORENSIC
};

// Officers that a player can employ. A search with an officer lasts secondGain seconds longer, and costs
// vitConsume more energy. The upGain columns tell what each level above 1 adds to these and other values.
// outsight: power of observation. quality: rarity, from 1 to 4. features: traits, as ids of ConfKeyWords.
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
    // Returns the id of a ConfCombineFormula: the props that the player needs to employ the officer (level 1)
    // or to raise the officer to this level. 0: none.
    int64_t FormulaTo(int32_t level) const;
    int32_t SecondsAt(int32_t level) const;  // secondGain at this level
    int32_t EnergyAt(int32_t level) const;   // vitConsume at this level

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

// Skills of officers and props. Not used: rate, occasion. Two columns are times in seconds:
// - cd ("cooldown"): until a prop can be used again. A Hint for several items also takes this long.
// - duration: until an officer can use the skill again; for EndlessEnergy, how long the effect lasts.
struct ConfSkill : Record<ConfSkill> {
    int64_t id;
    int32_t duration, cd, gain, rate, type, phase, occasion;
    std::string descs, name, icon;

    // Values of type, each with the meaning of gain.
    enum Effect : int32_t {
        MoreSeconds = 1,    // additional seconds for the search
        MorePerCent = 2,    // additional time, in per cent of the time that is left
        Hint = 11,          // number of items whose places are shown
        AutoPick = 12,      // number of items that are found for the player
        ClearSight = 13,    // seconds without fog or darkness
        PlainNames = 14,    // number of item names that are no longer shown backwards
        MoreEnergy = 16,    // additional energy
        FullEnergy = 18,    // gain isn't used: fills up the energy
        EndlessEnergy = 19  // gain isn't used: searches cost no energy for `duration` seconds
    };
    // What using a skill does. OnlyCoolsDown: a valid type without an effect. None: an unknown type.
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
        bool isValid = (type >= 3 && type <= 10) || type == 15 || type == 17;
        return isValid ? Use::OnlyCoolsDown : Use::None;
    }
    // Values of phase: who or what has the skill. Meals are props that can be used outside searches.
    enum Phase : int32_t { OfAnOfficer = 2, OfAProp = 3, OfAMeal = 4 };

    TABLE(conf_Skill, id, descs, name, icon, duration, cd, gain, rate, type, phase, occasion)
};

// The props that the player needs to employ an officer or to raise the officer's level: one each of up to
// five tools (propId), which the player keeps, and several parts (specialPropId), which are used up. Not
// used: outputId, outputCount, rate.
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
    // Returns the tools, then the parts. Unused places have a count of 0.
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

// This table isn't used. Confetl has the experience that players need for each level.
struct ConfExpToLevel : Record<ConfExpToLevel> {
    int64_t id, building;
    int32_t exp, level;
    std::vector<int64_t> rewardIds;
    std::vector<int32_t> rewardNums;
    TABLE(conf_ExpToLevel, id, building, rewardNums, rewardIds, exp, level)
};

}  // namespace QuarinGame
