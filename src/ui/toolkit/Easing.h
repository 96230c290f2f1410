#pragma once
#include <array>

namespace KXGUI {

// Apart from linear, spring and punch, there are families of three: in, out and in-out. Easing.cpp relies on
// their order.
enum class EaseType {
    easeInQuad,
    easeOutQuad,
    easeInOutQuad,
    easeInCubic,
    easeOutCubic,
    easeInOutCubic,
    easeInQuart,
    easeOutQuart,
    easeInOutQuart,
    easeInQuint,
    easeOutQuint,
    easeInOutQuint,
    easeInSine,
    easeOutSine,
    easeInOutSine,
    easeInExpo,
    easeOutExpo,
    easeInOutExpo,
    easeInCirc,
    easeOutCirc,
    easeInOutCirc,
    linear,
    spring,
    easeInBounce,
    easeOutBounce,
    easeInOutBounce,
    easeInBack,
    easeOutBack,
    easeInOutBack,
    easeInElastic,
    easeOutElastic,
    easeInOutElastic,
    punch,
};
constexpr std::array<const char*, 33> NamesOf(EaseType) {
    return {"easeInQuad",      "easeOutQuad",      "easeInOutQuad", "easeInCubic",    "easeOutCubic",
            "easeInOutCubic",  "easeInQuart",      "easeOutQuart",  "easeInOutQuart", "easeInQuint",
            "easeOutQuint",    "easeInOutQuint",   "easeInSine",    "easeOutSine",    "easeInOutSine",
            "easeInExpo",      "easeOutExpo",      "easeInOutExpo", "easeInCirc",     "easeOutCirc",
            "easeInOutCirc",   "linear",           "spring",        "easeInBounce",   "easeOutBounce",
            "easeInOutBounce", "easeInBack",       "easeOutBack",   "easeInOutBack",  "easeInElastic",
            "easeOutElastic",  "easeInOutElastic", "punch"};
}

// Converts the share of the time that has passed to the share of the way that is done. Maps 0 to 0 and 1 to
// 1; in between, some types overshoot that range.
namespace EaseManager {
float EasingFromType(EaseType type, float t);
}

}  // namespace KXGUI
