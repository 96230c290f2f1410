#pragma once

namespace Server {

class Player;

// At a login, which ends whatever was played before. Whoever neither finished his jigsaw nor left it, nor ran
// out of time, gets back what he paid for it.
void GiveBackTicket(Player& player);

}  // namespace Server
