#pragma once

namespace QuarinGame {

class AutoPlayer;

// In a search: taps the next thing of the list where it lies on the screen. Looks around for it as a player
// does, by drags and through doors. Throws when it is nowhere to be seen.
void FindThing(AutoPlayer& player);

}  // namespace QuarinGame
