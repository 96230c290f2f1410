#pragma once
#include <vector>

#include "Player.h"

namespace Server {

// What a search, an incident or a gift box may give: some things always, and a few draws from the others.
struct Drops {
    // The rates are the weights of a choice.
    struct Lot {
        int32_t count;
        int64_t rate, prop;
    };
    std::vector<Lot> always, others, draws;  // of draws only the count matters

    Goods Roll() const;
    Goods Everything() const;
};
Drops DropsOf(int64_t dropRow);  // none for 0
Drops ContentOf(int64_t giftBox);

}  // namespace Server
