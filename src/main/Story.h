#pragma once

namespace QuarinGame {

class AutoPlayer;

// Plays on from wherever he stands, as somebody does who wants to know how it ends: heeds the guide, closes
// what lies in front, plays what has begun, takes his pay and the next task of the list. Whoever can't buy,
// set out or get in tries something else meanwhile: he hires, eats, searches for coins, rests. By taps alone.
// Ends when so many cases are closed, 0 for all; throws when nothing leads on, and says how he came there.
void PlayStory(AutoPlayer& player, int cases);

}  // namespace QuarinGame
