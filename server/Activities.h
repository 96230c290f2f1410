#pragma once
#include "Player.h"

namespace Server {

void AnnounceActivities(Player& player);  // Notifies the player of activities that have begun.

bool HasActivityIn(Player& player, int64_t scene);

// Extra drops that the current activities add to a search in this scene.
Goods ActivityDrops(Player& player, int64_t scene);
// Also notifies the player if the reward completes what an activity asks for.
void GainSearchReward(Player& player, const Goods& reward);

}  // namespace Server
