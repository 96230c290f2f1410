#pragma once
#include <array>

namespace KXGUI {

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

// Maps 0 to 0 and 1 to 1. Some types leave that range in between.
namespace EaseManager {
float EasingFromType(EaseType type, float t);
}

}  // namespace KXGUI
