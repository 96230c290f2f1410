#pragma once

namespace QuarinGame {

class AutoPlayer;

// Makes one attempt at the comic puzzle in front: turns the panels, starts the walk, and changes the order of
// the panels if it fails. Call this repeatedly. False if there is no comic puzzle.
bool SolveComicPuzzle(AutoPlayer& player);

}  // namespace QuarinGame
