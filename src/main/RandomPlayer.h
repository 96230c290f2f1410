#pragma once
#include <functional>
#include <string>

namespace QuarinGame {

class AutoPlayer;

using RunCommand = std::function<void(const std::string&)>;  // runs one line of a script

// Plays randomly to find dead ends. Taps all kinds of controls, preferably those tapped least often,
// sometimes twice or very fast, with some drags and pauses, and returns to the main screen every minute. A
// newcomer taps where the tutorial points in at least half of the cases. The same seed gives the same
// decisions.
//
// Throws std::runtime_error, with the last actions and a picture, if there is no way to the main screen, if
// nothing can be tapped for 90 s, or if the screen has stopped changing.
void PlayRandomly(AutoPlayer& player, int taps, unsigned seed, bool isNewcomer, const RunCommand& runCommand);

}  // namespace QuarinGame
