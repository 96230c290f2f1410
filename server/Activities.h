#pragma once
#include "Player.h"

namespace Server {

// What the collections under way add to a search in this scene.
Goods ActivityDrops(Player& player, int64_t scene);

}  // namespace Server
