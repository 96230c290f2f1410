#pragma once
#include <vector>

#include "Player.h"

namespace Server {

// The drop table of a search, an incident or a gift box.
struct DropTable {
    struct Entry {
        int32_t count;
        int64_t rate, prop;  // rate: weight in a random choice
    };
    // One of `drawCounts` is chosen at random. Its count says how often to draw from `drawable`.
    std::vector<Entry> fixed, drawable, drawCounts;

    Goods Roll() const;
    Goods AllPossible() const;  // everything that can drop, for a preview
};
DropTable DropTableOf(int64_t dropRow);  // empty for 0
DropTable ContentOf(int64_t giftBox);

}  // namespace Server
