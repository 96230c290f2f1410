#pragma once
#include "Player.h"

namespace Server {

void Describe(OfficerInfo& officer);  // what the table says of one of this level
void GiveOfficer(Player& player, int64_t officerId);
OfficerInfo& OfficerOf(Player& player, int64_t playerOfficerId);  // refuses a stranger
int64_t SkillOf(const OfficerInfo& officer);                      // at the officer's level; 0: none

}  // namespace Server
