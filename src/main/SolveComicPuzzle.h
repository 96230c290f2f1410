#pragma once

namespace QuarinGame {

class AutoPlayer;

// In a comic puzzle, the player turns and swaps panels until a figure can walk through all of them. Makes one
// attempt: turns the panels, lets the figure walk, and changes the order of the panels if it gets stuck. Call
// this repeatedly. Returns false if no comic puzzle is in front.
bool SolveComicPuzzle(AutoPlayer& player);

}  // namespace QuarinGame
