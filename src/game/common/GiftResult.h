#pragma once
#include <cstdint>
#include <map>

namespace QuarinGame {

// Adds props to the player's bag, and shows them in a window.
void AddToBagAndShow(const std::map<int64_t /*prop*/, int32_t>& gifts);

}  // namespace QuarinGame
