#pragma once
#include <cstdint>

namespace QuarinGame {

class AutoPlayer;

// Taps a building of the city map. Drags the map until the building is visible and not covered by a window.
// Throws std::runtime_error if that fails.
void TapBuilding(AutoPlayer& player, int64_t buildingId);

}  // namespace QuarinGame
