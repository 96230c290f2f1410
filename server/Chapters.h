#pragma once
#include "Player.h"

namespace Server {

void ReviewChapters(Player& player);  // Unlocks and finishes chapters.
// Sends the client the chapters that list this task, or have a scene that it unlocks.
void TellOfProgress(Player& player, int64_t task);

bool IsHeldBack(int64_t task);  // Whether the task belongs to a chapter that isn't published yet.

// Whether the player may enter this search, jigsaw or comic, because a task, a chapter or an activity leads
// there.
bool IsOffered(Player& player, int64_t scene);

}  // namespace Server
