#pragma once

namespace QuarinGame {

class AutoPlayer;

// In a jigsaw: drags each piece to its place on the mat, until so many groups are left.
void JoinPieces(AutoPlayer& player, int groupsLeft = 1);

}  // namespace QuarinGame
