#pragma once
#include <algorithm>
#include <cmath>
#include <limits>

namespace EngineCore::MathUtil {

// Whether two numbers are equal except for rounding errors.
inline bool FloatEqual(float f0, float f1) {
    return std::abs(f1 - f0) < std::max(1e-6f * std::max(std::abs(f0), std::abs(f1)),
                                        8 * std::numeric_limits<float>::denorm_min());
}

// Maps iMin to 0 and iMax to 1. The result is not clamped.
inline float Remap01(float currentValue, float iMin, float iMax) {
    return (currentValue - iMin) / (iMax - iMin);
}

}  // namespace EngineCore::MathUtil
