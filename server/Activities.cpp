#include "Activities.h"

#include <algorithm>
#include <ctime>

#include "Answers.h"
#include "Tables.h"
#include "platform/system/Random.h"

namespace Server {

namespace {

// "2026-12-24 18:00:00", universal time. An empty one sets no limit.
int64_t Moment(const std::string& text, int64_t otherwise) {
    std::tm parts{};
    return strptime(text.c_str(), "%Y-%m-%d %H:%M:%S", &parts) ? timegm(&parts) * 1000ll : otherwise;
}

int64_t Start(const ConfActivityBase& row) { return Moment(row.startTime, 0); }
int64_t End(const ConfActivityBase& row) { return Moment(row.endTime, INT64_MAX); }
bool Runs(const ConfActivityBase& row) { return Start(row) <= now && now < End(row); }

bool IsRewarded(Player& player, int64_t activity) {
    auto& rewarded = player.state.rewardedactivities();
    return std::find(rewarded.begin(), rewarded.end(), activity) != rewarded.end();
}

void List(Player&, const CSActivityBaseListRequest&, SCActivityBaseListResponse& reply) {
    for (auto& row : ConfActivityBase::Array()) {
        if (now < Moment(row->warmupTime, Start(*row)) || now >= End(*row)) continue;
        auto* info = reply.add_baseinfos();
        info->set_id(row->id);
        info->set_type(row->type);
        info->set_icon(row->icon);
        info->set_descs(row->descs);
        info->set_targettype(row->targetType);
        info->set_targetprefab(row->targetPrefab);
        info->set_starttime(std::max(Start(*row), now - now % dayMillis));
        info->set_endtime(std::min(End(*row), now - now % dayMillis + 7 * dayMillis));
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
    for (size_t i = 0; i < row->propids.size() && i < row->nums.size(); ++i) {
        auto* item = reply.add_items();
        item->set_id(row->propids[i]);
        item->set_num(row->nums[i]);
        item->set_hasnum(player.Has(row->propids[i]));
    }
}

void Reward(Player& player, const CSActivityRewardRequest& request, SCActivityRewardResponse& reply) {
    auto base = ConfActivityBase::Get(request.id());
    auto row = base && Runs(*base) ? ConfActiveDrop::Get(base->activeId) : nullptr;
    Demand(row && !IsRewarded(player, request.id()), Code::NotNow);
    Goods collected;
    for (size_t i = 0; i < row->propids.size() && i < row->nums.size(); ++i)
        collected.props[row->propids[i]] += row->nums[i];
    player.Pay(collected);
    player.Gain({.props = {{row->rewardid, 1}}});
    player.state.add_rewardedactivities(request.id());
    reply.add_items()->set_itemid(row->rewardid);
    reply.mutable_items(0)->set_num(1);
}

const Answers activities{List, Tell, Reward};

}  // namespace

Goods ActivityDrops(Player& player, int64_t scene) {
    Goods goods;
    for (auto& base : ConfActivityBase::Array()) {
        auto row =
            Runs(*base) && !IsRewarded(player, base->id) ? ConfActiveDrop::Get(base->activeId) : nullptr;
        if (!row || std::find(row->sceneids.begin(), row->sceneids.end(), scene) == row->sceneids.end())
            continue;
        for (size_t i = 0; i < row->propids.size() && i < row->rate.size(); ++i)
            if (Platform::Random::Integer(0, 1000) < row->rate[i]) goods.props[row->propids[i]] += 1;
    }
    return goods;
}

}  // namespace Server
