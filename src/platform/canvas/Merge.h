#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "platform/Math.h"

namespace Platform {

// One item to draw, and the area of the canvas that it covers.
struct Mergeable {
    int kind = 0;  // only items of the same kind can share a draw call; below 0: never shared
    Rectangle area;
};

// Batches items into draw calls, each a list of item indices. An item may move to an earlier draw call if it
// overlaps nothing that is drawn in between, so the result looks the same as in the given order.
std::vector<std::vector<uint32_t>> MergeIntoDrawCalls(std::span<const Mergeable> items);

}  // namespace Platform
