#pragma once
#include "Player.h"

namespace Server {

void AnnounceActivities(Player& player);  // Notifies the player of activities that have begun.

bool HasActivityIn(Player& player, int64_t scene);

// Extra drops that the current activities add to a search in this scene.
Goods ActivityDrops(Player& player, int64_t scene);
// Gives the player the drops of a search that was won. Notifies them if this completes an activity.
void GainDrops(Player& player, const Goods& goods);

}  // namespace Server
