#pragma once
#include <cstdint>

namespace QuarinGame {

// A prop or an exhibit in a list: how many are meant, and how many of them are there.
struct ItemWrapper {
    int64_t ItemID = 0;
    int32_t ItemNum = 0, CurrentItemNum = 0;
};

}  // namespace QuarinGame
