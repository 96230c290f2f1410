#pragma once

namespace QuarinGame {

// Status of a search.
enum class GameStatus { NONE, GAMESTART, PAUSE, GAMING, GAMEOVER };
// Reasons to pause a search. It continues when none is left.
enum class PauseReason { PLAYER, OFFER, LOST_LINE, GUIDE };
enum class GameResult { TIME_OUT = 0, ALL_ITEM_FOUND = 128 };

}  // namespace QuarinGame
