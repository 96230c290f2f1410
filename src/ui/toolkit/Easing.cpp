#include "ui/toolkit/Easing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace KXGUI {

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// Each family is defined by its ease-in curve. Ease-out is the same curve reversed; ease-in-out is the first
// followed by the second, each at half the size.
using Curve = float (*)(float);
float Power(float t, int n) { return std::pow(t, static_cast<float>(n)); }
float Bounce(float t) {  // derived from the usual formula for ease-out
    t = 1 - t;
    float out = t < 1 / 2.75f      ? 7.5625f * t * t
                : t < 2 / 2.75f    ? 7.5625f * (t - 1.5f / 2.75f) * (t - 1.5f / 2.75f) + 0.75f
                : t < 2.5f / 2.75f ? 7.5625f * (t - 2.25f / 2.75f) * (t - 2.25f / 2.75f) + 0.9375f
                                   : 7.5625f * (t - 2.625f / 2.75f) * (t - 2.625f / 2.75f) + 0.984375f;
    return 1 - out;
}
float Back(float t) { return t * t * (2.70158f * t - 1.70158f); }
float BackBoth(float t) {
    constexpr float overshoot = 1.70158f * 1.525f;
    return t * t * ((overshoot + 1) * t - overshoot);
}
float Elastic(float t) {
    if (t <= 0 || t >= 1) return t <= 0 ? 0.0f : 1.0f;
    constexpr float period = 0.3f;
    return -std::pow(2.0f, 10 * (t - 1)) * std::sin((t - 1 - period / 4) * 2 * pi / period);
}

constexpr Curve families[] = {
    [](float t) { return Power(t, 2); },
    [](float t) { return Power(t, 3); },
    [](float t) { return Power(t, 4); },
    [](float t) { return Power(t, 5); },
    [](float t) { return 1 - std::cos(t * pi / 2); },
    [](float t) { return t <= 0 ? 0.0f : std::pow(2.0f, 10 * (t - 1)); },
    [](float t) { return 1 - std::sqrt(std::max(0.0f, 1 - t * t)); },
    Bounce,
    Back,
    Elastic,
};

}  // namespace

float EaseManager::EasingFromType(EaseType type, float t) {
    int number = static_cast<int>(type);
    if (type == EaseType::spring) {
        t = std::clamp(t, 0.0f, 1.0f);
        float s = std::sin(t * pi * (0.2f + 2.5f * t * t * t)) * std::pow(1 - t, 2.2f) + t;
        return s * (1 + 1.2f * (1 - t));
    }
    if (type == EaseType::linear || number < 0 || type >= EaseType::punch) return t;
    if (type > EaseType::spring) number -= 2;  // skip linear and spring
    auto in = families[number / 3];
    switch (number % 3) {
        case 0:
            return in(t);
        case 1:
            return 1 - in(1 - t);
        default:
            if (type == EaseType::easeInOutBack) in = BackBoth;
            return t < 0.5f ? in(t * 2) / 2 : 1 - in((1 - t) * 2) / 2;
    }
}

}  // namespace KXGUI
