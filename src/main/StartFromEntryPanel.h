#pragma once

namespace QuarinGame {

class AutoPlayer;

// Handles the panel that opens before a search, jigsaw, incident or comic: chooses officers and starts. If
// the game refuses, returns to the main screen, and buys the prop for jigsaws if that is missing. False if
// there is no such panel.
bool StartFromEntryPanel(AutoPlayer& player);

}  // namespace QuarinGame
