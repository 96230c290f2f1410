#pragma once
#include "Player.h"
#include "config/tables/AchievementTables.h"

namespace Server {

void Count(Player& player, AchievementGoal goal, int32_t times = 1);
int32_t CountOf(const Player& player, AchievementGoal goal);
// For numbers that can fall again, such as that of friends: keeps their maximum.
void CountUpTo(Player& player, AchievementGoal goal, int32_t most);
// Finishes stages whose goals are reached, also because the tables have lowered a goal.
void ReviewAchievements(Player& player);

}  // namespace Server
