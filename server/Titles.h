#pragma once
#include "Player.h"

namespace Server {

const TitleMsg* WornTitle(const Player& player);  // can be null
// Returns false if the player has the title already, or if it doesn't exist. A title that expires is renewed.
bool GiveTitle(Player& player, int64_t titleId);
void GiveTitleWithMail(Player& player, int64_t titleId);  // Gives the title and sends a mail about it.

// The benefits of the worn title: extra seconds for searches, and increased rewards.
int32_t ExtraSearchSecondsFromTitle(const Player& player);
Goods WithTitleBonus(const Player& player, Goods goods);

}  // namespace Server
