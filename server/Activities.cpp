#include "Activities.h"

#include <algorithm>

#include "Answers.h"
#include "Tables.h"
#include "config/tables/ShopTables.h"
#include "platform/system/Random.h"

namespace Server {

namespace {

int64_t Start(const ConfActivityBase& row) { return Moment(row.startTime); }
int64_t End(const ConfActivityBase& row) { return Moment(row.endTime); }
bool Runs(const ConfActivityBase& row) { return Start(row) <= Now() && Now() < End(row); }

bool IsRewarded(Player& player, int64_t activity) {
    auto& rewarded = player.state.rewardedactivities();
    return std::find(rewarded.begin(), rewarded.end(), activity) != rewarded.end();
}

void List(Player& player, const CSActivityBaseListRequest&, SCActivityBaseListResponse& reply) {
    for (auto& row : ConfActivityBase::Array()) {
        if (Now() < Moment(row->warmupTime, Start(*row)) || Now() >= End(*row)) continue;
        if (IsRewarded(player, row->id)) continue;
        auto* info = reply.add_baseinfos();
        info->set_id(row->id);
        info->set_type(row->type);
        info->set_icon(row->icon);
        info->set_descs(row->descs);
        info->set_targettype(row->targetType);
        info->set_targetprefab(row->targetPrefab);
        info->set_starttime(Start(*row));
        info->set_endtime(End(*row));
        info->set_stage(Runs(*row));
    }
}

void Tell(Player& player, const CSActivityRequest& request, SCActivityDropResponse& reply) {
    reply.set_id(request.id());
    auto base = ConfActivityBase::Get(request.id());
    auto row = base ? ConfActiveDrop::Get(base->activeId) : nullptr;
    if (!row) return;
    reply.set_name(row->name);
    reply.set_description(row->description);
    reply.set_backgroundsource(row->backgroundSource);
    reply.set_warmupsource(row->warmupSource);
    reply.set_rewardsource(row->rewardSource);
    reply.set_collectdes(row->collectDes);
    reply.set_scenedes(row->sceneDes);
    reply.set_tips(row->tips);
    reply.set_rewardid(row->rewardid);
    reply.mutable_sceneid()->Add(row->sceneids.begin(), row->sceneids.end());
    for (auto [prop, count] : row->Wanted()) {
        auto* item = reply.add_items();
        item->set_id(prop);
        item->set_num(count);
        item->set_hasnum(player.Has(prop));
    }
}

void Reward(Player& player, const CSActivityRewardRequest& request, SCActivityRewardResponse& reply) {
    auto base = ConfActivityBase::Get(request.id());
    auto row = base && Runs(*base) ? ConfActiveDrop::Get(base->activeId) : nullptr;
    Demand(row && !IsRewarded(player, request.id()), NotNow);
    Goods collected;
    for (auto [prop, count] : row->Wanted()) collected.props[prop] += count;
    player.Pay(collected);
    Goods reward{.props = {{row->rewardid, 1}}};
    player.Gain(reward);
    player.state.add_rewardedactivities(request.id());
    Write(reward.props, *reply.mutable_items());
}

const Answers activities{List, Tell, Reward};

void TellOfNews(Player& player) {
    SCActivityNewResponse news;
    news.set_havenew(1);
    player.Push(news);
}

}  // namespace

void ReviewActivities(Player& player) {
    int64_t last = player.state.lastactivity();
    for (auto& row : ConfActivityBase::Array())
        if (Runs(*row)) last = std::max(last, Start(*row));
    if (last == player.state.lastactivity()) return;
    player.state.set_lastactivity(last);
    TellOfNews(player);
}

template <class Found>
static void ForEachUnderWay(Player& player, Found found) {
    for (auto& base : ConfActivityBase::Array())
        if (Runs(*base) && !IsRewarded(player, base->id))
            if (auto row = ConfActiveDrop::Get(base->activeId)) found(*row);
}

// The collections whose things lie in this scene.
template <class Found>
static void ForEachIn(Player& player, int64_t scene, Found found) {
    ForEachUnderWay(player, [&](const ConfActiveDrop& row) {
        if (std::find(row.sceneids.begin(), row.sceneids.end(), scene) != row.sceneids.end()) found(row);
    });
}

bool HasActivityIn(Player& player, int64_t scene) {
    bool has = false;
    ForEachIn(player, scene, [&](auto&) { has = true; });
    return has;
}

Goods ActivityDrops(Player& player, int64_t scene) {
    Goods goods;
    ForEachIn(player, scene, [&](const ConfActiveDrop& row) {
        for (auto [prop, rate] : Counted(row.propids, row.rate))
            if (Platform::Random::Integer(0, 1000) < rate) goods.props[prop] += 1;
    });
    return goods;
}

static int WaitingPresents(Player& player) {
    int presents = 0;
    ForEachUnderWay(player, [&](const ConfActiveDrop& row) {
        bool isWhole = true;
        for (auto [prop, count] : row.Wanted()) isWhole &= player.Has(prop) >= count;
        presents += isWhole;
    });
    return presents;
}

void GainFinds(Player& player, const Goods& goods) {
    int before = WaitingPresents(player);
    player.Gain(goods);
    if (WaitingPresents(player) > before) TellOfNews(player);
}

}  // namespace Server
