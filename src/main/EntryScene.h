#pragma once

namespace QuarinGame {

// Loads the scene "GameClient" with the game's root object, by which everything else begins. False, after an
// error line, without it.
bool EnterFirstScene();

}  // namespace QuarinGame
