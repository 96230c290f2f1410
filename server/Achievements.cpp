#include <algorithm>

#include "Answers.h"
#include "Deeds.h"
#include "Tables.h"

namespace Server {

namespace {

// Counted from 1.
ConfAchievement::Stage StageOf(const ConfAchievement& row, int32_t stage) {
    return row.Stages().at(stage - 1);
}

void List(Player& player, const CSAchievementRequest&, SCAchievementResponse& reply) {
    int32_t points = 0;
    for (auto& row : ConfAchievement::Array()) {
        auto* message = reply.add_achievements();
        message->set_id(row->id);
        for (auto& achievement : player.state.achievements())
            if (achievement.id() == row->id) *message = achievement;
        for (int32_t stage : {1, 2, 3})
            if (message->submitstatus() & 1 << stage) points += StageOf(*row, stage).points;
    }
    reply.set_totalcount(points);
}

void Claim(Player& player, const CSAchievementSubmitRequest& request, SCAchievementSubmitResponse&) {
    auto row = ConfAchievement::Get(request.id());
    int32_t stage = request.stage();
    Demand(row && stage >= 1 && stage <= 3, Code::NotNow);
    for (auto& achievement : *player.state.mutable_achievements()) {
        if (achievement.id() != row->id) continue;
        Demand(achievement.progress() >= StageOf(*row, stage).progress, Code::StageNotReached);
        Demand(!(achievement.submitstatus() & 1 << stage), Code::StageClaimed);
        achievement.set_submitstatus(achievement.submitstatus() | 1 << stage);
        player.Gain({.cash = StageOf(*row, stage).cash});
        return;
    }
    throw Refusal{Code::StageNotReached};
}

void ListTitles(Player& player, const CSTitleRequest&, SCTitleResponse& reply) {
    *reply.mutable_titles() = player.state.titles();
}

void Wear(Player& player, const CSTitleActiveRequest& request, SCTitleActiveResponse& reply) {
    auto& titles = *player.state.mutable_titles();
    auto chosen = std::find_if(titles.begin(), titles.end(),
                               [&](auto& title) { return title.titleid() == request.titleid(); });
    Demand(chosen != titles.end() && (chosen->deadline() <= 0 || chosen->deadline() > now),
           Code::NoSuchTitle);
    for (auto& title : titles) title.set_active(title.titleid() == request.titleid());
    *reply.mutable_title() = *chosen;
}

void TellWorn(Player& player, const CSTitleGetRequest&, SCTitleGetResponse& reply) {
    for (auto& title : player.state.titles())
        if (title.active()) *reply.mutable_title() = title;
}

const Answers achievements{List, Claim, ListTitles, Wear, TellWorn};

}  // namespace

void GiveTitle(Player& player, int64_t title) {
    auto row = ConfTitle::Get(title);
    if (!row) return;
    for (auto& owned : player.state.titles())
        if (owned.titleid() == title) return;
    auto* given = player.state.add_titles();
    given->set_titleid(title);
    given->set_gettime(now);
    if (row->expire > 0) given->set_deadline(now + row->expire * dayMillis);
}

static int32_t Benefit(Player& player, int64_t type) {
    for (auto& title : player.state.titles()) {
        auto* row = title.active() && (title.deadline() <= 0 || title.deadline() > now)
                        ? ConfTitle::Get(title.titleid())
                        : nullptr;
        auto pairs = row ? Numbers(row->benefit) : std::vector<int64_t>();
        for (size_t i = 0; i + 1 < pairs.size(); i += 2)
            if (pairs[i] == type) return static_cast<int32_t>(pairs[i + 1]);
    }
    return 0;
}

int32_t SecondsOfTitle(Player& player) { return Benefit(player, 1); }

Goods WithTitle(Player& player, Goods goods) {
    goods.coin += goods.coin * Benefit(player, 2) / 100;
    goods.exp += goods.exp * Benefit(player, 3) / 100;
    return goods;
}

void Count(Player& player, Deed deed, int32_t times) {
    for (auto& row : ConfAchievement::Array()) {
        if (row->type != static_cast<int32_t>(deed)) continue;
        auto& all = *player.state.mutable_achievements();
        auto achievement =
            std::find_if(all.begin(), all.end(), [&](auto& one) { return one.id() == row->id; });
        if (achievement == all.end()) {
            all.Add()->set_id(row->id);
            achievement = all.end() - 1;
        }
        int32_t before = achievement->progress(), after = before + times;
        achievement->set_progress(after);
        auto reaches = [&](int32_t stage) {
            int32_t goal = StageOf(*row, stage).progress;
            return before < goal && after >= goal;
        };
        if (reaches(1)) achievement->set_finishtime1(now);
        if (reaches(2)) achievement->set_finishtime2(now);
        if (reaches(3)) {
            achievement->set_finishtime(now);  // the one without a number is the third
            GiveTitle(player, std::atoll(row->nobility.c_str()));
        }
        if (reaches(1) || reaches(2) || reaches(3)) {
            SCAchievementUnlockResponse news;
            news.set_id(row->id);
            player.Push(news);
        }
    }
}

}  // namespace Server
