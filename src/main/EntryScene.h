#pragma once

namespace QuarinGame {

// Loads the scene "GameClient", whose root object starts the game. If it is missing, logs an error and
// returns false.
bool LoadEntryScene();

}  // namespace QuarinGame
