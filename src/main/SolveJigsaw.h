#pragma once

namespace QuarinGame {

class AutoPlayer;

// Solves a jigsaw by dragging each group of pieces to its place, until a number of groups is left.
void SolveJigsaw(AutoPlayer& player, int groupsLeft = 1);

}  // namespace QuarinGame
