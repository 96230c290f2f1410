#pragma once
#include <array>

#include "config/db/Record.h"

namespace QuarinGame {

// Values of ConfAchievement::type: what the achievement counts.
enum class AchievementGoal {
    SearchWon = 1,
    JigsawWon,
    EventWon,  // incidents in the city
    TaskRewarded,
    OfficerEmployed,
    FriendMade,
    BuildingUnlocked,
    SignIn
};

// Achievements. Each has three stages. The first one is reached at progress1, and gives reward1 achievement
// points and cash1 cash, the currency that is sold for real money. `info` is the description for the player.
// Not used: desc.
struct ConfAchievement : Record<ConfAchievement> {
    int64_t id;
    int32_t cash3, reward3, progress3, cash2, reward2, progress2, cash1, reward1, progress1, type;
    std::string nobility;  // the id of a title that players get with the third stage; "-1": none
    std::string rewardicon3, rewardicon2, rewardicon1, info, desc, name;

    struct Stage {
        int32_t requiredProgress, points, cash;
        std::string icon;
    };
    std::array<Stage, 3> Stages() const {
        return {{{progress1, reward1, cash1, rewardicon1},
                 {progress2, reward2, cash2, rewardicon2},
                 {progress3, reward3, cash3, rewardicon3}}};
    }
    TABLE(conf_Achievement, id, nobility, rewardicon3, cash3, reward3, progress3, rewardicon2, cash2, reward2,
          progress2, rewardicon1, cash1, reward1, progress1, type, info, desc, name)
};

// Titles that players can have. `source` tells the player how to get the title. Not used: desc, info.
struct ConfTitle : Record<ConfTitle> {
    int64_t id;
    int32_t expire;  // days until the player loses the title; 0: never
    std::string benefit, source, icon, desc, info, name;

    // Types of benefits. The text "{type:1,value:5},{type:3,value:10}" in `benefit` gives 5 more seconds for
    // each search and 10 % more experience.
    enum Benefit : int32_t { Seconds = 1, CoinPerCent, ExperiencePerCent };

    TABLE(conf_Title, id, benefit, source, expire, icon, desc, info, name)
};

}  // namespace QuarinGame
