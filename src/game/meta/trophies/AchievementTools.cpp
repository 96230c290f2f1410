#include "game/meta/trophies/AchievementTools.h"

#include <tuple>

#include "config/tables/AchievementTables.h"

namespace QuarinGame::AchievementTools {

int ReachedStages(const AchievementMsg& achievement) {
    int reached = 0;
    if (auto* row = ConfAchievement::Get(achievement.id()))
        for (auto& stage : row->Stages()) reached += achievement.progress() >= stage.requiredProgress;
    return reached;
}

bool HasUnclaimedReward(const AchievementMsg& achievement) {
    // submitstatus() has one bit for each claimed reward: 2, 4 and 8.
    int32_t reachedBits = (2 << ReachedStages(achievement)) - 2;
    return reachedBits & ~achievement.submitstatus();
}

int64_t getFinishTime(const AchievementMsg& achievement) {
    // finishtime() belongs to the third stage.
    for (int64_t time : {achievement.finishtime(), achievement.finishtime2(), achievement.finishtime1()})
        if (time > 0) return time;
    return 0;
}

bool CompareAchievement(const AchievementMsg& a, const AchievementMsg& b) {
    auto sortKey = [](auto& achievement) {
        int64_t time = getFinishTime(achievement);
        return std::tuple(-time, time ? 0 : achievement.id());
    };
    return sortKey(a) < sortKey(b);
}

}  // namespace QuarinGame::AchievementTools
