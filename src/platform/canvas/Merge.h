#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "platform/Math.h"

namespace Platform {

// One thing to draw, and the part of the canvas that it covers.
struct Mergeable {
    int kind = 0;  // only those of one kind can be drawn together; below 0: never with others
    Rectangle area;
};

// Puts things that can be drawn together into one draw, also past others that they don't overlap: the picture
// is the same as in the given order. Each draw lists the numbers of its things.
std::vector<std::vector<uint32_t>> Merge(std::span<const Mergeable> things);

}  // namespace Platform
