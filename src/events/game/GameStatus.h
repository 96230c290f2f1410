#pragma once

namespace QuarinGame {

// Of a search.
enum class GameStatus { NONE, GAMESTART, PAUSE, GAMING, GAMEOVER };
// Why one rests. It goes on when the last reason is gone.
enum class RestReason { PLAYER, OFFER, LOST_LINE, GUIDE };
enum class GameResult { TIME_OUT = 0, ALL_ITEM_FOUND = 128 };

}  // namespace QuarinGame
