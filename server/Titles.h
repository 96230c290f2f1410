#pragma once
#include "Player.h"

namespace Server {

const TitleMsg* WornTitle(const Player& player);          // can be null
bool GiveTitle(Player& player, int64_t titleId);          // False if the player has it or it doesn't exist.
void GiveTitleWithMail(Player& player, int64_t titleId);  // Gives the title and sends a mail about it.

// The benefits of the worn title: extra seconds for searches, and increased rewards.
int32_t ExtraSearchSecondsFromTitle(const Player& player);
Goods WithTitleBonus(const Player& player, Goods goods);

}  // namespace Server
