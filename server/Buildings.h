#pragma once
#include "Player.h"

namespace Server {

bool IsUnlocked(Player& player, int64_t building);

}  // namespace Server
