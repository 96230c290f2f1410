#pragma once

// Left-handed coordinates: x right, y up, z forward.
#define GLM_FORCE_LEFT_HANDED
#define GLM_FORCE_XYZW_ONLY  // the only member names of vectors are x, y, z and w
#include <array>
#include <cstdint>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <optional>
#include <string_view>

namespace Platform {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quaternion = glm::quat;
using Matrix = glm::mat4;

inline constexpr Quaternion noRotation{1, 0, 0, 0};  // w, x, y, z

// True if two positions are less than 1e-5 apart.
template <class V>
bool Near(const V& a, const V& b) {
    auto d = a - b;
    return glm::dot(d, d) < 1e-10f;
}

// Euler angles in degrees: x is the pitch (positive turns down), y the yaw (positive turns right), z the
// roll. The roll is applied first, then the pitch, then the yaw.
Quaternion FromEuler(const Vec3& degrees);
Vec3 ToEuler(const Quaternion& rotation);  // each angle is in [0, 360)

// Each channel is between 0 and 1.
struct Colour {
    float r = 1, g = 1, b = 1, a = 1;

    std::array<uint8_t, 4> Bytes() const;  // red, green, blue, alpha
    friend bool operator==(const Colour&, const Colour&) = default;
    friend Colour operator*(const Colour& x, const Colour& y) {
        return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a};
    }
};
// Parses "#rrggbb" or "#rrggbbaa".
std::optional<Colour> ParseColour(std::string_view text);
// Blends two colours: a share of 0 returns `from`, 1 returns `to`.
Colour Mix(const Colour& from, const Colour& to, float share);

// A rectangle with its bottom left corner at (x, y).
struct Rectangle {
    float x = 0, y = 0, width = 0, height = 0;

    float Right() const { return x + width; }
    float Top() const { return y + height; }
    Vec2 Centre() const { return {x + width / 2, y + height / 2}; }
    // Points on the left and bottom edges are inside, points on the right and top edges aren't.
    bool Contains(const Vec2& p) const { return p.x >= x && p.x < Right() && p.y >= y && p.y < Top(); }
    friend bool operator==(const Rectangle&, const Rectangle&) = default;
};

// An axis-aligned bounding box.
struct Box {
    Vec3 min{0}, max{0};

    // Extends the box so that it contains the point.
    void Grow(const Vec3& point) {
        min = glm::min(min, point);
        max = glm::max(max, point);
    }
    Vec3 Centre() const { return (min + max) * 0.5f; }
    Vec3 Size() const { return max - min; }
};

// Transforms a box and returns the bounding box of the result.
Box TransformedBox(const Box& box, const Matrix& matrix);

struct Ray {
    Vec3 origin{0}, direction{0, 0, 1};  // the direction has length 1

    Vec3 At(float distance) const { return origin + direction * distance; }
};

}  // namespace Platform
