#pragma once

namespace QuarinGame {

class AutoPlayer;

// In a comic puzzle: turns the panels as the hand shows it, sends somebody through, and tries another order
// for the next time. After the last page he takes the reward. False when there is none in front.
bool OrderPanels(AutoPlayer& player);

}  // namespace QuarinGame
