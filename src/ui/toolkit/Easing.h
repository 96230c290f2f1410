#pragma once
#include <array>

namespace KXGUI {

// How the speed of an animation changes: "in" starts slowly, "out" ends slowly, "in-out" does both.
// Easing.cpp relies on the order of the values.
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
    punch,  // same as linear
};
// The names of all values in prefabs. The parameter only selects the enum.
constexpr std::array<const char*, 33> NamesOf(EaseType) {
    return {"easeInQuad",      "easeOutQuad",      "easeInOutQuad", "easeInCubic",    "easeOutCubic",
            "easeInOutCubic",  "easeInQuart",      "easeOutQuart",  "easeInOutQuart", "easeInQuint",
            "easeOutQuint",    "easeInOutQuint",   "easeInSine",    "easeOutSine",    "easeInOutSine",
            "easeInExpo",      "easeOutExpo",      "easeInOutExpo", "easeInCirc",     "easeOutCirc",
            "easeInOutCirc",   "linear",           "spring",        "easeInBounce",   "easeOutBounce",
            "easeInOutBounce", "easeInBack",       "easeOutBack",   "easeInOutBack",  "easeInElastic",
            "easeOutElastic",  "easeInOutElastic", "punch"};
}

// Converts t, the elapsed share of an animation's duration, to its progress. Maps 0 to 0 and 1 to 1. In
// between, the progress of some types leaves that range.
namespace EaseManager {
float EasingFromType(EaseType type, float t);
}

}  // namespace KXGUI
