#pragma once
#include "Player.h"

namespace Server {

bool IsUnlocked(Player& player, int64_t building);
void UnlockBuildingsWithoutPrice(Player& player);  // those whose level and task the player has reached

}  // namespace Server
