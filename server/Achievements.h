#pragma once
#include "Player.h"
#include "config/tables/AchievementTables.h"

namespace Server {

using QuarinGame::Deed;
void Count(Player& player, Deed deed, int32_t times = 1);

}  // namespace Server
