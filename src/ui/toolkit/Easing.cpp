#include "ui/toolkit/Easing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace KXGUI {

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// An easing converts the elapsed share of an animation's duration, from 0 to 1, to its progress.
//
// Each family of easings, such as easeInQuad, easeOutQuad and easeInOutQuad, is defined by its ease-in curve.
// Ease-out is the same curve reversed. Ease-in-out is both, one after the other and each at half the size.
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
// Starts backwards, by up to 10 % of the way.
float Back(float t) { return t * t * (2.70158f * t - 1.70158f); }
// Goes back further than Back(), since easeInOutBack shows the curve at half the size.
float BackForInOut(float t) {
    constexpr float overshoot = 1.70158f * 1.525f;  // 1.70158 as in Back()
    return t * t * ((overshoot + 1) * t - overshoot);
}
// Swings around 0 with growing amplitude, and ends at 1.
float Elastic(float t) {
    if (t <= 0 || t >= 1) return t <= 0 ? 0.0f : 1.0f;
    constexpr float period = 0.3f;
    return -std::pow(2.0f, 10 * (t - 1)) * std::sin((t - 1 - period / 4) * 2 * pi / period);
}

// EasingFromType() finds a curve by its index, so the families must be in the order of EaseType.
constexpr Curve families[] = {
    [](float t) { return Power(t, 2); },                                   // Quad
    [](float t) { return Power(t, 3); },                                   // Cubic
    [](float t) { return Power(t, 4); },                                   // Quart
    [](float t) { return Power(t, 5); },                                   // Quint
    [](float t) { return 1 - std::cos(t * pi / 2); },                      // Sine
    [](float t) { return t <= 0 ? 0.0f : std::pow(2.0f, 10 * (t - 1)); },  // Expo
    [](float t) { return 1 - std::sqrt(std::max(0.0f, 1 - t * t)); },      // Circ
    Bounce,
    Back,
    Elastic,
};

}  // namespace

float EaseManager::EasingFromType(EaseType type, float t) {
    int index = static_cast<int>(type);
    if (type == EaseType::spring) {  // overshoots, then swings back to 1
        t = std::clamp(t, 0.0f, 1.0f);
        float s = std::sin(t * pi * (0.2f + 2.5f * t * t * t)) * std::pow(1 - t, 2.2f) + t;
        return s * (1 + 1.2f * (1 - t));
    }
    // Punch and invalid values are linear, too.
    if (type == EaseType::linear || index < 0 || type >= EaseType::punch) return t;
    // In the enum, linear and spring stand between two families, but belong to none.
    if (type > EaseType::spring) index -= 2;
    // Each family has three consecutive types: in, out and in-out.
    auto in = families[index / 3];
    switch (index % 3) {
        case 0:  // in
            return in(t);
        case 1:  // out
            return 1 - in(1 - t);
        default:  // in-out
            if (type == EaseType::easeInOutBack) in = BackForInOut;
            return t < 0.5f ? in(t * 2) / 2 : 1 - in((1 - t) * 2) / 2;
    }
}

}  // namespace KXGUI
