#pragma once
#include <cstdint>
#include <utility>
#include <vector>

namespace QuarinGame {

// Adds props to the player's bag, and shows them in a window. The same prop can be listed several times.
void AddToBagAndShow(const std::vector<std::pair<int64_t /*prop*/, int32_t>>& gifts);

}  // namespace QuarinGame
