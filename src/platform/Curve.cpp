#include "platform/Curve.h"

#include <algorithm>

namespace Platform {

float Curve::At(float time) const {
    if (keys.empty()) return time;
    if (time <= keys.front().time) return keys.front().value;
    if (time >= keys.back().time) return keys.back().value;
    auto next =
        std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key& k) { return t < k.time; });
    auto& a = *(next - 1);
    auto& b = *next;
    float span = b.time - a.time, t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.outSlope +
           (3 * t2 - 2 * t3) * b.value + (t3 - t2) * span * b.inSlope;
}

}  // namespace Platform
