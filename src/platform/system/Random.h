#pragma once
#include <cstdint>

#include "platform/Math.h"

namespace Platform {

// A single random generator for the whole game. Don't use it for secrets.
namespace Random {
void Seed(uint64_t seed);
int Integer(int from, int below);
float Float(float from, float to);  // both limits are possible
Vec2 Direction();
Quaternion Rotation();
}  // namespace Random

}  // namespace Platform
