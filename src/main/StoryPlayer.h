#pragma once

namespace QuarinGame {

class AutoPlayer;

// Plays the story from any state of the game until a number of cases is closed; 0 means all. Uses only taps:
// follows the tutorial, closes windows, plays searches and other games, takes rewards and starts the next
// task. If a task can't be started, tries something else first: hires officers, eats, searches for coins or
// waits. Throws std::runtime_error, with the last actions, if there is no progress.
void PlayStory(AutoPlayer& player, int cases);

}  // namespace QuarinGame
