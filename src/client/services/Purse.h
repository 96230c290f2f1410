#pragma once
#include <cstdint>

namespace QuarinGame::Purse {

int32_t Stock(int64_t prop);  // units of a prop in the player's bag

}  // namespace QuarinGame::Purse
