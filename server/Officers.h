#pragma once
#include "Player.h"

namespace Server {

// Sets the attributes that the tables give for the officer's level.
void SetAttributes(OfficerInfo& officer);
void GiveOfficer(Player& player, int64_t officerId);
OfficerInfo& OfficerOf(Player& player, int64_t playerOfficerId);  // Throws Refusal if there is none.
int64_t SkillOf(const OfficerInfo& officer);                      // at the officer's level; 0 if none

}  // namespace Server
