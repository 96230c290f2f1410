#pragma once
#include <functional>
#include <string>

namespace QuarinGame {

class AutoPlayer;

using RunCommand = std::function<void(const std::string&)>;  // runs one line of a script

// Plays randomly to find dead ends. Each turn taps a control, preferably one that was tapped less often,
// sometimes twice or very fast, with some drags and pauses. Returns to the main screen every minute. A
// newcomer taps where the tutorial points in at least half of the cases. The same seed gives the same
// decisions.
//
// Throws std::runtime_error, with the last actions and a picture, if there is no way to the main screen, if
// nothing can be tapped for 90 s, or if the screen has stopped changing.
void PlayRandomly(AutoPlayer& player, int turns, unsigned seed, bool isNewcomer,
                  const RunCommand& runCommand);

}  // namespace QuarinGame
