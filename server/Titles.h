#pragma once
#include "Player.h"

namespace Server {

const TitleMsg* WornTitle(const Player& player);  // may be none
bool GiveTitle(Player& player, int64_t title);    // false for one that he has, or that has no row
void EarnTitle(Player& player, int64_t title);    // and a letter tells him

// What the worn title brings: more seconds for a search, and more of what a game pays.
int32_t SecondsOfTitle(const Player& player);
Goods WithTitle(const Player& player, Goods goods);

}  // namespace Server
