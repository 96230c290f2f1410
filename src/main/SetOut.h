#pragma once

namespace QuarinGame {

class AutoPlayer;

// From the panel that lies before a search, a jigsaw, an incident or a comic: chooses who goes, and begins.
// Whoever is told why he can't goes home, and buys a torn photograph if that was it. False when no such panel
// can be tapped.
bool SetOut(AutoPlayer& player);

}  // namespace QuarinGame
