#pragma once

namespace QuarinGame {

// Of a search.
enum class GameStatus { NONE, GAMESTART, PAUSE, GAMING, GAMEOVER };
enum class GameResult { TIME_OUT = 0, ALL_ITEM_FOUND = 128 };

}  // namespace QuarinGame
