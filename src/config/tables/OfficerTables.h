#pragma once
#include <array>
#include <tuple>

#include "config/db/Record.h"

// Tables about officers and skills. Each Conf struct is a row of a table, whose columns TABLE lists in order.
//
// In a search, the player has to find hidden items in a scene before the time is up. Officers help: each one
// adds time, costs energy ("vit") and has a skill, such as showing where an item is. At intervals, the server
// chooses an officer, whose skill then takes effect. Props, the things in the player's bag, can have skills,
// too. These take effect when the player uses the prop.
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

// An officer, whom the player can employ (level 1) and then raise up to level 10. The officer only has the
// skill of the current level, not those of lower levels.
struct ConfOfficer : Record<ConfOfficer> {
    int64_t id;
    // The props that each level requires, as ids of ConfCombineFormula. unlockFormula: for level 1.
    int64_t unlockFormula, up2Formula, up3Formula, up4Formula, up5Formula, up6Formula, up7Formula, up8Formula,
        up9Formula, up10Formula;
    // The skill at each level, as ids of ConfSkill. skillId: at level 1.
    int64_t skillId, level2SkillId, level3SkillId, level4SkillId, level5SkillId, level6SkillId, level7SkillId,
        level8SkillId, level9SkillId, level10SkillId;
    // Values at level 1, each followed by what every further level adds to it.
    int32_t secondGain, upGainSceneSceond;  // seconds that the officer adds to each search
    int32_t vitConsume, upGainSceneVit;     // energy that the officer costs in each search
    int32_t outsight, upGainOutsight;       // power of observation
    int32_t memory, upGainMemory, attention, upGainAttention, willpower, upGainWillpower;
    int32_t quality;             // rarity, from 1 to 4 (the rarest)
    int32_t profession;          // an ENUM_POLICE_TYPE
    std::string icon, portrait;  // pictures of the head and of the whole officer
    std::string hollowPortrait;  // the portrait without a background, for incidents (a game with officers)
    std::string descs, name;
    std::vector<int32_t> features;  // traits, as ids of ConfKeyWords
    TABLE(conf_Officer, id, upGainSceneSceond, upGainSceneVit, hollowPortrait, level10SkillId, up10Formula,
          level9SkillId, up9Formula, level8SkillId, up8Formula, level7SkillId, up7Formula, level6SkillId,
          up6Formula, level5SkillId, up5Formula, level4SkillId, up4Formula, level3SkillId, up3Formula,
          level2SkillId, up2Formula, skillId, unlockFormula, upGainMemory, upGainAttention, upGainWillpower,
          upGainOutsight, secondGain, vitConsume, memory, attention, willpower, outsight, quality, features,
          profession, icon, portrait, descs, name)

    static constexpr int32_t highestLevel = 10;  // The lowest is 0: not employed yet.
    int64_t SkillAt(int32_t level) const;        // id of the skill; 0: none. Level 0 counts as level 1.
    int64_t FormulaTo(int32_t level) const;      // id of the formula for reaching this level; 0: none
    int32_t ExtraSecondsAt(int32_t level) const;
    int32_t EnergyCostAt(int32_t level) const;

    // Sort key for lists of officers: employed ones (from level 1 on) first, then by quality and level, the
    // highest first.
    static std::tuple<bool, int32_t, int32_t, int64_t> SortKey(int64_t officerId, int32_t level);
};

// The rank badges of the officers. The id is the officer's level.
struct ConfPoliceRankIcon : Record<ConfPoliceRankIcon, int32_t> {
    int32_t id;
    std::string icon;
    TABLE(conf_PoliceRankIcon, id, icon)
};

// Skills of officers and props. Not used: rate, occasion.
struct ConfSkill : Record<ConfSkill> {
    int64_t id;
    // cd and duration are cooldowns in seconds, which start when the skill is used. The client checks cd
    // before it requests a skill, and the server checks duration when it chooses an officer. For
    // skills of the type EndlessEnergy, duration is instead how long the effect lasts.
    int32_t cd, duration, gain, rate, type, phase, occasion;
    std::string descs, name, icon;

    // Values of type, and what `gain` is for each. Other types from 1 to 19 are valid, but have no effect.
    enum Effect : int32_t {
        MoreSeconds = 1,    // additional seconds for the search
        MorePerCent = 2,    // additional time, in per cent of the time that is left
        Hint = 11,          // number of items to mark; several are marked one by one, within cd seconds
        AutoPick = 12,      // number of items that are found for the player
        ClearSight = 13,    // seconds without fog or darkness, in scenes that have them
        PlainNames = 14,    // number of item names to show normally, in searches that show them backwards
        MoreEnergy = 16,    // additional energy
        FullEnergy = 18,    // gain isn't used: fills up the energy
        EndlessEnergy = 19  // gain isn't used: searches cost no energy for `duration` seconds
    };
    // None: invalid type. OnlyCoolsDown: type without an effect; using the skill only starts its cooldown.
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
        return type >= 1 && type <= 19 ? Use::OnlyCoolsDown : Use::None;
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
    static Ingredient Tool(int64_t prop) { return {prop, /*count=*/prop > 0 ? 1 : 0, /*isUsedUp=*/false}; }
    static Ingredient Part(int64_t prop, int32_t count) { return {prop, count, /*isUsedUp=*/true}; }
    static constexpr size_t toolCount = 5;
    // Returns the tools, then the parts. Unused places have a count of 0.
    std::array<Ingredient, 9> Ingredients() const {
        return {{Tool(propId1), Tool(propId2), Tool(propId3), Tool(propId4), Tool(propId5),
                 Part(specialPropId1, special1Count), Part(specialPropId2, special2Count),
                 Part(specialPropId3, special3Count), Part(specialPropId4, special4Count)}};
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
