#pragma once

namespace Server {

class Player;

// Call at login. Refunds the ticket of a jigsaw that was interrupted: neither finished, nor left by the
// player, nor out of time.
void RefundInterruptedJigsaw(Player& player);

}  // namespace Server
