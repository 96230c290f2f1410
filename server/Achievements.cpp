#include "Achievements.h"

#include <algorithm>

#include "Handlers.h"
#include "Titles.h"

namespace Server {

namespace {

// Each achievement has three stages, numbered from 1, each with a required progress and a reward.
ConfAchievement::Stage StageOf(const ConfAchievement& row, int32_t stage) {
    return row.Stages().at(stage - 1);
}

// submitstatus has a bit for each claimed reward: bit 1 (value 2) for the first stage, and so on.
bool IsClaimed(const AchievementMsg& achievement, int32_t stage) {
    return achievement.submitstatus() & 1 << stage;
}

void List(Player& player, const CSAchievementRequest&, SCAchievementResponse& reply) {
    int32_t points = 0;
    for (auto& row : ConfAchievement::Array()) {
        auto* message = reply.add_achievements();
        message->set_id(row->id);
        for (auto& achievement : player.state.achievements())
            if (achievement.id() == row->id) *message = achievement;
        for (int32_t stage : {1, 2, 3})
            if (IsClaimed(*message, stage)) points += StageOf(*row, stage).points;
    }
    reply.set_totalcount(points);  // despite its name, the player's achievement points
}

void ClaimReward(Player& player, const CSAchievementSubmitRequest& request, SCAchievementSubmitResponse&) {
    auto row = ConfAchievement::Get(request.id());
    int32_t stage = request.stage();
    Demand(row && stage >= 1 && stage <= 3, NotAllowed);
    for (auto& achievement : *player.state.mutable_achievements()) {
        if (achievement.id() != row->id) continue;
        Demand(achievement.progress() >= StageOf(*row, stage).requiredProgress, ACHIEVEMENT_NOT_FINISH);
        Demand(!IsClaimed(achievement, stage), ACHIEVEMENT_SUBMITTED);
        achievement.set_submitstatus(achievement.submitstatus() | 1 << stage);
        player.Gain({.cash = StageOf(*row, stage).cash});
        return;
    }
    throw Refusal{ACHIEVEMENT_NOT_FINISH};  // The player has no progress yet.
}

const Handlers registration{List, ClaimReward};

// The goal is what the achievement counts, such as won searches.
int32_t ProgressOf(const Player& player, AchievementGoal goal) {
    for (auto& achievement : player.state.achievements())
        if (auto row = ConfAchievement::Get(achievement.id()); row && row->type == static_cast<int32_t>(goal))
            return achievement.progress();
    return 0;
}

}  // namespace

void RaiseProgressTo(Player& player, AchievementGoal goal, int32_t total) {
    int32_t progress = ProgressOf(player, goal);
    if (progress < total) AddProgress(player, goal, total - progress);
}

void AddProgress(Player& player, AchievementGoal goal, int32_t count) {
    for (auto& row : ConfAchievement::Array()) {
        if (row->type != static_cast<int32_t>(goal)) continue;
        auto& all = *player.state.mutable_achievements();
        auto achievement =
            std::find_if(all.begin(), all.end(), [&](auto& entry) { return entry.id() == row->id; });
        if (achievement == all.end()) {
            all.Add()->set_id(row->id);
            achievement = all.end() - 1;
        }
        achievement->set_progress(achievement->progress() + count);
    }
    UpdateAchievements(player);
}

void UpdateAchievements(Player& player) {
    for (auto& achievement : *player.state.mutable_achievements()) {
        auto row = ConfAchievement::Get(achievement.id());
        if (!row) continue;
        auto isNewlyReached = [&](int32_t stage, int64_t finishTime) {
            return !finishTime && achievement.progress() >= StageOf(*row, stage).requiredProgress;
        };
        bool first = isNewlyReached(1, achievement.finishtime1()),
             second = isNewlyReached(2, achievement.finishtime2()),
             third = isNewlyReached(3, achievement.finishtime());
        if (first) achievement.set_finishtime1(Now());
        if (second) achievement.set_finishtime2(Now());
        if (third) {
            achievement.set_finishtime(Now());  // the third stage's field, though it has no number
            GiveTitleWithMail(player, std::atoll(row->nobility.c_str()));  // nobility: the id of a title
        }
        if (first || second || third) {
            SCAchievementUnlockResponse notice;
            notice.set_id(row->id);
            player.Push(notice);
        }
    }
}

}  // namespace Server
