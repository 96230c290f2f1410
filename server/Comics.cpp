#include <algorithm>

#include "Answers.h"
#include "Deeds.h"
#include "Tables.h"

namespace Server {

namespace {

void Enter(Player& player, const CSCartoonEnterRequest& request, SCCartoonEnterResponse&) {
    Demand(bool(ConfCartoonScene::Get(request.sceneid())), Code::NoSuchScene);
    player.state.set_comic(request.sceneid());
}

// For the comic entered last, once for each comic.
void Reward(Player& player, const CSCartoonRewardRequest&, SCCartoonRewardReqsponse& reply) {
    auto row = ConfCartoonScene::Get(player.state.comic());
    if (row) HasPlayed(player, row->id);
    auto& rewarded = *player.state.mutable_rewardedcomics();
    if (!row || std::find(rewarded.begin(), rewarded.end(), row->id) != rewarded.end()) return;
    rewarded.Add(row->id);
    reply.set_coin(row->rewardCoin);
    reply.set_cash(row->rewardCash);
    reply.set_vit(row->rewardVit);
    reply.set_exp(row->rewardExp);
    player.Gain({row->rewardCoin, row->rewardCash, row->rewardVit, row->rewardExp, {}});
}

const Answers comics{Enter, Reward};

}  // namespace

}  // namespace Server
