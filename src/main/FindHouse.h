#pragma once
#include <cstdint>

namespace QuarinGame {

class AutoPlayer;

// In the city: taps a house of the table, wherever it stands. Moves the town under the finger until it lies
// free. Throws when it never does.
void FindHouse(AutoPlayer& player, int64_t building);

}  // namespace QuarinGame
