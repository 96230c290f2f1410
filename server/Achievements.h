#pragma once
#include "Player.h"

namespace Server {

// What the achievements count; the numbers are those of their table.
enum class Deed {
    SearchWon = 1,
    JigsawWon,
    EventWon,
    TaskRewarded,
    OfficerEmployed,
    FriendMade,
    BuildingUnlocked,
    SignIn
};
void Count(Player& player, Deed deed, int32_t times = 1);

}  // namespace Server
