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

// In an activity, the player collects props (items for the bag) and exchanges them for a reward. The props
// drop in the searches, or hidden-object games, of certain scenes. A row of ConfActivityBase is an activity
// with its dates; its row of ConfActiveDrop is the collection: the props, their scenes and the reward.

// The current or next season of an activity. Activities repeat every year; those without an end time have
// only one season.
struct Season {
    int64_t id;                  // differs each year, as the reward can be claimed once a year
    int64_t warmup, start, end;  // The client lists the activity from its warm-up on.
    bool IsNow() const { return start <= Now() && Now() < end; }
};
Season SeasonOf(const ConfActivityBase& activity) {
    constexpr int64_t never = std::numeric_limits<int64_t>::max();  // for activities without an end
    constexpr int64_t idsPerYear = 1000, firstYear = 2027;  // Never change these: season ids are saved.
    int yearsLater = 0;  // how many years the season is later than the dates in the table
    while (ParseTime(activity.endTime, never, yearsLater) <= Now()) ++yearsLater;  // Skip past seasons.
    int64_t start = ParseTime(activity.startTime, 0, yearsLater);
    // The year of endTime. It is 0 for activities without an end, so that their id never changes.
    int64_t year = std::atoi(activity.endTime.c_str()) + yearsLater;
    return {activity.id + idsPerYear * (year - firstYear), ParseTime(activity.warmupTime, start, yearsLater),
            start, ParseTime(activity.endTime, never, yearsLater)};
}

bool IsRewarded(Player& player, const Season& season) {
    auto& rewarded = player.state.rewardedactivities();
    return std::find(rewarded.begin(), rewarded.end(), season.id) != rewarded.end();
}

bool HasAllProps(const Player& player, const ConfActiveDrop& collection) {
    return std::ranges::all_of(collection.Wanted(), [&](const ItemCount& wanted) {
        return player.PropCount(wanted.id) >= wanted.count;
    });
}

void List(Player& player, const CSActivityBaseListRequest&, SCActivityBaseListResponse& reply) {
    for (auto& activity : ConfActivityBase::Array()) {
        auto season = SeasonOf(*activity);
        if (Now() < season.warmup || IsRewarded(player, season)) continue;
        auto* info = reply.add_baseinfos();
        info->set_id(activity->id);
        info->set_type(activity->type);
        info->set_icon(activity->icon);
        info->set_descs(activity->descs);
        info->set_targettype(activity->targetType);
        info->set_targetprefab(activity->targetPrefab);
        info->set_starttime(season.start);
        info->set_endtime(season.end);
        info->set_stage(season.IsNow());  // 0: warm-up, 1: running
    }
}

void GetDetails(Player& player, const CSActivityRequest& request, SCActivityDropResponse& reply) {
    reply.set_id(request.id());
    auto activity = ConfActivityBase::Get(request.id());
    auto collection = activity ? ConfActiveDrop::Get(activity->activeId) : nullptr;
    if (!collection) return;
    reply.set_name(collection->name);
    reply.set_description(collection->description);
    reply.set_backgroundsource(collection->backgroundSource);
    reply.set_warmupsource(collection->warmupSource);
    reply.set_rewardsource(collection->rewardSource);
    reply.set_collectdes(collection->collectDes);
    reply.set_scenedes(collection->sceneDes);
    reply.set_tips(collection->tips);
    reply.set_rewardid(collection->rewardid);
    auto season = SeasonOf(*activity);
    reply.set_stage(season.IsNow());  // as in the list of activities
    reply.set_hasreward(season.IsNow() && !IsRewarded(player, season) && HasAllProps(player, *collection));
    reply.mutable_sceneid()->Add(collection->sceneids.begin(), collection->sceneids.end());
    for (auto [prop, count] : collection->Wanted()) {
        auto* item = reply.add_items();
        item->set_id(prop);
        item->set_num(count);
        item->set_hasnum(player.PropCount(prop));
    }
}

// Visits the collections of the current activities whose reward the player hasn't claimed yet.
template <class Visit>
void ForEachUnclaimed(Player& player, Visit visit) {
    for (auto& activity : ConfActivityBase::Array())
        if (auto season = SeasonOf(*activity); season.IsNow() && !IsRewarded(player, season))
            if (auto collection = ConfActiveDrop::Get(activity->activeId)) visit(*collection);
}

int CountClaimableRewards(Player& player) {
    int count = 0;
    ForEachUnclaimed(player, [&](auto& collection) { count += HasAllProps(player, collection); });
    return count;
}

// Makes the client show a badge for activities.
void PushActivityNotice(Player& player) {
    SCActivityNewResponse notice;
    notice.set_havenew(1);
    player.Push(notice);
}

void ClaimReward(Player& player, const CSActivityRewardRequest& request, SCActivityRewardResponse& reply) {
    auto activity = ConfActivityBase::Get(request.id());
    auto collection = activity ? ConfActiveDrop::Get(activity->activeId) : nullptr;
    // Demand() refuses the request with a status code. Activities have no codes of their own.
    Demand(bool(collection), NotAllowed);
    auto season = SeasonOf(*activity);
    Demand(!IsRewarded(player, season), ACHIEVEMENT_SUBMITTED);
    Demand(season.IsNow(), MARKET_OUT_TIME);
    Goods collected;
    for (auto [prop, count] : collection->Wanted()) collected.props[prop] += count;
    player.Pay(collected);  // Refuses the request if the collection is incomplete.
    Goods reward{.props = {{collection->rewardid, 1}}};
    player.Gain(reward);
    player.state.add_rewardedactivities(season.id);
    Write(reward.props, *reply.mutable_items());
    // The client hid its badge when the player opened the list. Show it again if more rewards are waiting.
    if (CountClaimableRewards(player) > 0) PushActivityNotice(player);
}

const Handlers registration{List, GetDetails, ClaimReward};

}  // namespace

void AnnounceActivities(Player& player) {
    // lastactivity is the start of the newest activity that was announced to the player.
    int64_t newestStart = player.state.lastactivity();
    for (auto& activity : ConfActivityBase::Array())
        if (auto season = SeasonOf(*activity); season.IsNow())
            newestStart = std::max(newestStart, season.start);
    if (newestStart == player.state.lastactivity()) return;
    player.state.set_lastactivity(newestStart);
    PushActivityNotice(player);
}

// Visits the unclaimed collections whose props can drop in this scene.
template <class Visit>
static void ForEachWithDropsIn(Player& player, int64_t scene, Visit visit) {
    ForEachUnclaimed(player, [&](const ConfActiveDrop& collection) {
        if (std::ranges::count(collection.sceneids, scene) > 0) visit(collection);
    });
}

bool HasActivityIn(Player& player, int64_t scene) {
    bool has = false;
    ForEachWithDropsIn(player, scene, [&](auto&) { has = true; });
    return has;
}

Goods ActivityDrops(Player& player, int64_t scene) {
    Goods goods;
    ForEachWithDropsIn(player, scene, [&](const ConfActiveDrop& collection) {
        for (auto [prop, perMille] : PairWithCounts(collection.propids, collection.rate))
            if (Platform::Random::Integer(0, /*below=*/1000) < perMille) goods.props[prop] += 1;
    });
    return goods;
}

void GainSearchReward(Player& player, const Goods& reward) {
    int before = CountClaimableRewards(player);
    player.Gain(reward);
    if (CountClaimableRewards(player) > before) PushActivityNotice(player);
}

}  // namespace Server
