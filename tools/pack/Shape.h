#pragma once
#include <array>
#include <vector>

#include "platform/Math.h"

namespace Pack {

using Platform::Colour, Platform::Rectangle, Platform::Vec2, Platform::Vec3;

// Seen from outside, from the lower left corner on, against the clock.
struct Face {
    std::array<Vec3, 4> corners;
    std::array<Vec2, 4> uv;
    Colour colour;
    int block = -1;                           // what throws shadows in its place, and never on it
    int x = 0, y = 0, width = 0, height = 0;  // its place on the lightmaps

    Vec3 At(float u, float v) const {
        return glm::mix(glm::mix(corners[0], corners[1], u), glm::mix(corners[3], corners[2], u), v);
    }
    Vec3 Outward() const;
};

// A corner after the other, as seen from above: from the front to the right.
using Outline = std::vector<Vec2>;
Outline Square(float width, float depth);
Outline Circle(float radius, int sides = 12);

// The faces of one mesh, around the place that it stands on.
struct Shape {
    Vec3 place{0};
    std::vector<Face> faces;
    float texels = 26;  // of the lightmaps, for each unit
    Colour colour;      // of the faces that are added next

    void Add(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Rectangle uv = {0, 0, 1, 1});
    // It may narrow towards the top. The picture runs around it so many times; 0: its left half is the front.
    void AddSides(const Outline& outline, float bottom, float top, float narrowing = 1, float turns = 0);
    void AddLid(const Outline& outline, float height);  // of an even number of corners
    void AddGable(float width, float depth, float bottom, float height);
    void AddDome(float radius, float bottom, float height);
    // All of another one, turned by so many degrees.
    void AddShape(const Shape& other, const Vec3& at, const Vec3& turn = {}, float size = 1);
};

}  // namespace Pack
