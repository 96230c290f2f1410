#pragma once

namespace QuarinGame {

// The way from the game server. A clock that is turned by hand stands while a request is under way, so every
// answer would come at once; here it is given a length.
namespace Line {

// Seconds of the game. Mixed: every other answer takes half of it, and overtakes the one before.
void SetLength(double seconds, bool isMixed = false);

}  // namespace Line
}  // namespace QuarinGame
