#pragma once

namespace Server {

class Player;

// Call at login. Claims the reward if the player has played all phases of an incident, but the client was
// closed before it claimed the reward.
void ClaimRewardOfFinishedIncident(Player& player);

}  // namespace Server
