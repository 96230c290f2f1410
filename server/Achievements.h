#pragma once
#include "Player.h"
#include "config/tables/AchievementTables.h"

namespace Server {

void AddProgress(Player& player, AchievementGoal goal, int32_t count = 1);
// For numbers that can decrease, such as the number of friends: their highest value is the progress.
void RaiseProgressTo(Player& player, AchievementGoal goal, int32_t total);
// Finishes stages whose required progress is reached, also because the tables have lowered it.
void UpdateAchievements(Player& player);

}  // namespace Server
