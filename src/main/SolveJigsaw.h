#pragma once

namespace QuarinGame {

class AutoPlayer;

// Solves a jigsaw by dragging each group of joined pieces to its place, until this number of groups is left.
void SolveJigsaw(AutoPlayer& player, int groupsLeft = 1);

}  // namespace QuarinGame
