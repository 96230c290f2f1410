#pragma once
#include "Player.h"
#include "config/tables/AchievementTables.h"

namespace Server {

void Count(Player& player, Deed deed, int32_t times = 1);
int32_t Counted(const Player& player, Deed deed);
// What can be lost again: only the highest number counts.
void CountUpTo(Player& player, Deed deed, int32_t most);
void ReviewAchievements(Player& player);  // dates what is reached: a goal may have been lowered

}  // namespace Server
