#pragma once
#include "Player.h"

namespace Server {

void UpdateChapters(Player& player);  // Unlocks and finishes chapters.
// Sends the client the chapters that list this task, or have a scene that it unlocks.
void PushChaptersWithTask(Player& player, int64_t task);

bool IsInUnpublishedChapter(int64_t task);  // one above ServiceSetting::OPEN_CHAPTERS

// Whether a task, a chapter or an activity gives the player access to this search, jigsaw or comic.
bool CanEnter(Player& player, int64_t scene);

}  // namespace Server
