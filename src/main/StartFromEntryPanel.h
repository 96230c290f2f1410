#pragma once

namespace QuarinGame {

class AutoPlayer;

// Handles the panel that opens before a search, jigsaw, incident or comic puzzle: chooses officers and starts
// the game. If that is refused, returns to the main screen. If a jigsaw needs photographs that the player
// doesn't have, buys one instead. Returns false if there is no such panel.
bool StartFromEntryPanel(AutoPlayer& player);

}  // namespace QuarinGame
