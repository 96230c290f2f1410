#pragma once
#include "Player.h"

namespace Server {

void ReviewChapters(Player& player);
// Its case ticks a task before its reward is taken, and a map, also that of a closed case, has its room.
void TellOfProgress(Player& player, int64_t task);

bool IsHeldBack(int64_t task);  // with its case, which the service settings don't open yet

// Whether the client shows the player a way into this search, jigsaw or comic: a task, the map of a case, an
// activity. Nobody else is let in.
bool IsOffered(Player& player, int64_t scene);

}  // namespace Server
