#pragma once
#include <cstdint>

namespace QuarinGame {

// A prop or exhibit in a list of rewards or requirements. ItemNum is the amount of the reward or requirement,
// CurrentItemNum what the player has of it.
struct ItemWrapper {
    int64_t ItemID = 0;
    int32_t ItemNum = 0, CurrentItemNum = 0;
};

}  // namespace QuarinGame
