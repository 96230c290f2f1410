#include <algorithm>

#include "Chapters.h"
#include "Handlers.h"
#include "Tasks.h"
#include "Titles.h"
#include "config/tables/SceneTables.h"

namespace Server {

namespace {

void Enter(Player& player, const CSCartoonEnterRequest& request, SCCartoonEnterResponse&) {
    Demand(bool(ConfCartoonScene::Get(request.sceneid())), SCENE_NO);
    Demand(CanEnter(player, request.sceneid()), SCENE_LOCKED);
    player.state.set_comic(request.sceneid());
    player.state.clear_comicreward();
}

// Rewards the comic that was entered last. Each comic pays once.
void ClaimReward(Player& player, const CSCartoonRewardRequest&, SCCartoonRewardReqsponse& reply) {
    reply.ParseFromString(player.state.comicreward());
    auto row = ConfCartoonScene::Get(player.state.comic());
    if (row) OnSceneFinished(player, row->id);
    auto& rewarded = *player.state.mutable_rewardedcomics();
    if (!row || std::find(rewarded.begin(), rewarded.end(), row->id) != rewarded.end()) return;
    rewarded.Add(row->id);
    auto goods =
        WithTitleBonus(player, {row->rewardCoin, row->rewardCash, row->rewardVit, row->rewardExp, {}});
    WriteAmounts(goods, reply);
    player.state.set_comicreward(reply.SerializeAsString());
    player.Gain(goods);
}

const Handlers registration{Enter, ClaimReward};

}  // namespace

}  // namespace Server
