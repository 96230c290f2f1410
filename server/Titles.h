#pragma once
#include "Player.h"

namespace Server {

const TitleMsg* WornTitle(const Player& player);  // may be none
void GiveTitle(Player& player, int64_t title);    // nothing for one without a row

// What the worn title brings: more seconds for a search, and more of what a game pays.
int32_t SecondsOfTitle(const Player& player);
Goods WithTitle(const Player& player, Goods goods);

}  // namespace Server
