#pragma once
#include <cstdint>

#include "platform/Math.h"

namespace Platform {

// One generator for the whole game; not for secrets.
namespace Random {
void Seed(uint64_t seed);
int Integer(int from, int below);
float Float(float from, float to);  // both may come
Vec2 Direction();
Quaternion Rotation();
}  // namespace Random

}  // namespace Platform
