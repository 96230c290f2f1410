#include "Activities.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "Handlers.h"
#include "Tables.h"
#include "config/tables/ShopTables.h"
#include "platform/system/Random.h"

namespace Server {

namespace {

// In an activity, the player collects props that drop in certain searches, and exchanges them for a reward.
// ConfActivityBase has its dates, ConfActiveDrop the props and the reward.

// The current or next season of an activity. Activities repeat every year; those without an end time have
// only one season.
struct Season {
    int64_t id;                  // differs each year, as the reward can be claimed once a year
    int64_t warmup, start, end;  // The client lists the activity from its warm-up on.
    bool IsNow() const { return start <= Now() && Now() < end; }
};
Season SeasonOf(const ConfActivityBase& row) {
    constexpr int64_t never = std::numeric_limits<int64_t>::max();  // for activities without an end
    constexpr int64_t idsPerYear = 1000, firstYear = 2027;  // Never change these: season ids are saved.
    int yearsLater = 0;  // how many years the season is later than the dates in the table
    while (ParseTime(row.endTime, never, yearsLater) <= Now()) ++yearsLater;  // Skip seasons that are over.
    int64_t start = ParseTime(row.startTime, 0, yearsLater);
    // The year of endTime. It is 0 for activities without an end, so that their id never changes.
    int64_t year = std::atoi(row.endTime.c_str()) + yearsLater;
    return {row.id + idsPerYear * (year - firstYear), ParseTime(row.warmupTime, start, yearsLater), start,
            ParseTime(row.endTime, never, yearsLater)};
}

bool IsRewarded(Player& player, const Season& season) {
    auto& rewarded = player.state.rewardedactivities();
    return std::find(rewarded.begin(), rewarded.end(), season.id) != rewarded.end();
}

void List(Player& player, const CSActivityBaseListRequest&, SCActivityBaseListResponse& reply) {
    for (auto& row : ConfActivityBase::Array()) {
        auto season = SeasonOf(*row);
        if (Now() < season.warmup || IsRewarded(player, season)) continue;
        auto* info = reply.add_baseinfos();
        info->set_id(row->id);
        info->set_type(row->type);
        info->set_icon(row->icon);
        info->set_descs(row->descs);
        info->set_targettype(row->targetType);
        info->set_targetprefab(row->targetPrefab);
        info->set_starttime(season.start);
        info->set_endtime(season.end);
        info->set_stage(season.IsNow());  // 0: warm-up, 1: running
    }
}

void GetDetails(Player& player, const CSActivityRequest& request, SCActivityDropResponse& reply) {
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
        item->set_hasnum(player.PropCount(prop));
    }
}

// Visits the current activities whose reward the player hasn't claimed yet.
template <class Visit>
void ForEachUnclaimed(Player& player, Visit visit) {
    for (auto& base : ConfActivityBase::Array())
        if (auto season = SeasonOf(*base); season.IsNow() && !IsRewarded(player, season))
            if (auto row = ConfActiveDrop::Get(base->activeId)) visit(*row);
}

// The number of activities for which the player has all props.
int CountCompleteCollections(Player& player) {
    int count = 0;
    ForEachUnclaimed(player, [&](const ConfActiveDrop& row) {
        bool isComplete = true;
        for (auto [prop, needed] : row.Wanted()) isComplete &= player.PropCount(prop) >= needed;
        count += isComplete;
    });
    return count;
}

// Makes the client show a badge.
void PushActivityNotice(Player& player) {
    SCActivityNewResponse notice;
    notice.set_havenew(1);
    player.Push(notice);
}

void ClaimReward(Player& player, const CSActivityRewardRequest& request, SCActivityRewardResponse& reply) {
    auto base = ConfActivityBase::Get(request.id());
    auto row = base ? ConfActiveDrop::Get(base->activeId) : nullptr;
    Demand(bool(row), NotAllowed);
    auto season = SeasonOf(*base);
    // Activities have no status codes of their own.
    Demand(!IsRewarded(player, season), ACHIEVEMENT_SUBMITTED);
    Demand(season.IsNow(), MARKET_OUT_TIME);
    Goods collected;
    for (auto [prop, count] : row->Wanted()) collected.props[prop] += count;
    player.Pay(collected);  // Refuses the request if the collection is incomplete.
    Goods reward{.props = {{row->rewardid, 1}}};
    player.Gain(reward);
    player.state.add_rewardedactivities(season.id);
    Write(reward.props, *reply.mutable_items());
    // The client hid its badge when the player opened the list, but there are more rewards to claim.
    if (CountCompleteCollections(player) > 0) PushActivityNotice(player);
}

const Handlers registration{List, GetDetails, ClaimReward};

}  // namespace

void AnnounceActivities(Player& player) {
    // lastactivity is the start of the newest activity that was announced to the player.
    int64_t newestStart = player.state.lastactivity();
    for (auto& row : ConfActivityBase::Array())
        if (auto season = SeasonOf(*row); season.IsNow()) newestStart = std::max(newestStart, season.start);
    if (newestStart == player.state.lastactivity()) return;
    player.state.set_lastactivity(newestStart);
    PushActivityNotice(player);
}

// Visits the current activities whose props can drop in this scene.
template <class Visit>
static void ForEachWithDropsIn(Player& player, int64_t scene, Visit visit) {
    ForEachUnclaimed(player, [&](const ConfActiveDrop& row) {
        if (std::find(row.sceneids.begin(), row.sceneids.end(), scene) != row.sceneids.end()) visit(row);
    });
}

bool HasActivityIn(Player& player, int64_t scene) {
    bool has = false;
    ForEachWithDropsIn(player, scene, [&](auto&) { has = true; });
    return has;
}

Goods ActivityDrops(Player& player, int64_t scene) {
    Goods goods;
    ForEachWithDropsIn(player, scene, [&](const ConfActiveDrop& row) {
        // rate: how often the prop drops in 1000 searches
        for (auto [prop, perMille] : PairWithCounts(row.propids, row.rate))
            if (Platform::Random::Integer(0, 1000) < perMille) goods.props[prop] += 1;
    });
    return goods;
}

void GainSearchReward(Player& player, const Goods& reward) {
    int before = CountCompleteCollections(player);
    player.Gain(reward);
    if (CountCompleteCollections(player) > before) PushActivityNotice(player);
}

}  // namespace Server
