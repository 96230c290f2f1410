#pragma once
#include <algorithm>

#include "platform/Math.h"

namespace Platform {

// The smallest rectangle that contains both.
inline Rectangle BoundingRectangle(const Rectangle& a, const Rectangle& b) {
    float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.Right(), b.Right()) - x, std::max(a.Top(), b.Top()) - y};
}
// The intersection. Its width or height is negative if the rectangles are apart.
inline Rectangle Intersection(const Rectangle& a, const Rectangle& b) {
    float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::min(a.Right(), b.Right()) - x, std::min(a.Top(), b.Top()) - y};
}
inline bool Overlap(const Rectangle& a, const Rectangle& b) {
    return a.x < b.Right() && b.x < a.Right() && a.y < b.Top() && b.y < a.Top();
}
inline bool ContainsRectangle(const Rectangle& outer, const Rectangle& inner) {
    return inner.x >= outer.x && inner.y >= outer.y && inner.Right() <= outer.Right() &&
           inner.Top() <= outer.Top();
}

}  // namespace Platform
