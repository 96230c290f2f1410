#include "game/meta/trophies/AchievementTools.h"

#include <tuple>

#include "config/tables/AchievementTables.h"

namespace QuarinGame::AchievementTools {

int ReachedStages(const AchievementMsg& achievement) {
    int reached = 0;
    if (auto* row = ConfAchievement::Get(achievement.id()))
        for (auto& stage : row->Stages()) reached += achievement.progress() >= stage.progress;
    return reached;
}

bool HasUnclaimedReward(const AchievementMsg& achievement) {
    int32_t reached = (2 << ReachedStages(achievement)) - 2;  // one bit per stage
    return reached & ~achievement.submitstatus();
}

int64_t getFinishTime(const AchievementMsg& achievement) {
    for (int64_t time : {achievement.finishtime(), achievement.finishtime2(), achievement.finishtime1()})
        if (time > 0) return time;
    return 0;
}

bool CompareAchievement(const AchievementMsg& a, const AchievementMsg& b) {
    auto place = [](auto& one) {
        int64_t time = getFinishTime(one);
        return std::tuple(-time, time ? 0 : one.id());
    };
    return place(a) < place(b);
}

}  // namespace QuarinGame::AchievementTools
