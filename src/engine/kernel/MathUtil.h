#pragma once
#include <algorithm>
#include <cmath>
#include <limits>

namespace EngineCore::MathUtil {

// The same but for what calculating has rounded away.
inline bool FloatEqual(float f0, float f1) {
    return std::abs(f1 - f0) < std::max(1e-6f * std::max(std::abs(f0), std::abs(f1)),
                                        8 * std::numeric_limits<float>::denorm_min());
}

// Where a value lies between two others: 0 at the first one, 1 at the second, and beyond them outside that.
inline float Remap01(float currentValue, float iMin, float iMax) {
    return (currentValue - iMin) / (iMax - iMin);
}

}  // namespace EngineCore::MathUtil
