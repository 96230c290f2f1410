#pragma once
#include "Player.h"
#include "config/tables/AchievementTables.h"

namespace Server {

void Count(Player& player, AchievementGoal goal, int32_t times = 1);
int32_t CountOf(const Player& player, AchievementGoal goal);
// For numbers that can decrease, such as the number of friends: counts their maximum.
void RaiseCountTo(Player& player, AchievementGoal goal, int32_t maximum);
// Finishes stages whose goals are reached, also because the tables have lowered a goal.
void UpdateAchievements(Player& player);

}  // namespace Server
