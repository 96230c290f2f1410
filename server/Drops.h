#pragma once
#include <vector>

#include "Player.h"

namespace Server {

// The drop table of a search, an incident or a gift box.
struct Drops {
    struct Lot {
        int32_t count;
        int64_t rate, prop;  // rate: weight in a random choice
    };
    // One of `draws` is chosen at random. Its count says how often to draw from `others`.
    std::vector<Lot> always, others, draws;

    Goods Roll() const;
    Goods Everything() const;
};
Drops DropsOf(int64_t dropRow);  // empty for 0
Drops ContentOf(int64_t giftBox);

}  // namespace Server
