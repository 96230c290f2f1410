#pragma once
#include <cstdint>

namespace QuarinGame::PlayerBag {

int32_t Count(int64_t prop);  // units in the player's bag; 0 without a player

}  // namespace QuarinGame::PlayerBag
