#pragma once
#include <cstdint>

namespace QuarinGame {

// For the window that sells houses: a task waits for this one, and the player is told so.
struct HouseForATask {
    int64_t house;
};

}  // namespace QuarinGame
