#pragma once

namespace QuarinGame {

// Status of a search.
enum class GameStatus { NONE, GAMESTART, PAUSE, GAMING, GAMEOVER };
// Reasons to pause a search. It continues when none is left. OFFER: the player can buy a prop that ran out.
enum class PauseReason { PLAYER, OFFER, CONNECTION_LOST, GUIDE };
enum class GameResult { TIME_OUT = 0, ALL_ITEM_FOUND = 128 };

}  // namespace QuarinGame
