#include "platform/system/Random.h"

#include <cmath>
#include <glm/gtc/constants.hpp>
#include <random>

namespace Platform::Random {

static std::mt19937_64 generator{std::random_device{}()};

void Seed(uint64_t seed) { generator.seed(seed); }

int Integer(int from, int below) {
    if (below <= from) return from;
    return std::uniform_int_distribution<int>(from, below - 1)(generator);
}

float Float(float from, float to) {
    return from + (to - from) * static_cast<float>(Integer(0, (1 << 24) + 1)) / (1 << 24);
}

Vec2 Direction() {
    float angle = Float(0, 2 * glm::pi<float>());
    return {std::cos(angle), std::sin(angle)};
}

Quaternion Rotation() {
    std::normal_distribution<float> d;
    return glm::normalize(Quaternion(d(generator), d(generator), d(generator), d(generator)));
}

}  // namespace Platform::Random
