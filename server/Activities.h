#pragma once
#include "Player.h"

namespace Server {

void ReviewActivities(Player& player);  // tells of one that has begun

bool HasActivityIn(Player& player, int64_t scene);

// What the collections under way add to a search in this scene.
Goods ActivityDrops(Player& player, int64_t scene);
// Once it is won: a collection that becomes whole calls for its present.
void GainFinds(Player& player, const Goods& goods);

}  // namespace Server
