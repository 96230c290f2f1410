#pragma once
#include <array>
#include <vector>

#include "platform/Math.h"

namespace Pack {

using Platform::Colour, Platform::Rectangle, Platform::Vec2, Platform::Vec3;

// A quad. Its corners start at the lower left one and run anticlockwise, as seen from outside.
struct Face {
    std::array<Vec3, 4> corners;
    std::array<Vec2, 4> uv;
    Colour colour;
    int shadowBox = -1;  // index of the shadow box around it, which casts no shadow on it; -1 if none
    int x = 0, y = 0, width = 0, height = 0;  // its area on the lightmaps, in pixels

    Vec3 At(float u, float v) const {
        return glm::mix(glm::mix(corners[0], corners[1], u), glm::mix(corners[3], corners[2], u), v);
    }
    Vec3 Normal() const;  // points outwards
};

// The corners of a horizontal polygon (x, z), anticlockwise as seen from above.
using Outline = std::vector<Vec2>;
Outline Square(float width, float depth);
Outline Circle(float radius, int sides = 12);

// The faces of one mesh, relative to its position.
struct Shape {
    Vec3 position{0};
    std::vector<Face> faces;
    float lightmapDensity = 26;  // lightmap pixels per unit
    Colour colour;               // vertex colour of the faces that are added next

    void Add(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Rectangle uv = {0, 0, 1, 1});
    // Adds walls along an outline. `narrowing` scales the outline at the top. The texture is repeated
    // `repeats` times around it; with 0, its left half covers the first wall, and its right half each other
    // wall.
    void AddSides(const Outline& outline, float bottom, float top, float narrowing = 1, float repeats = 0);
    void AddTop(const Outline& outline, float height);  // the outline must have an even number of corners
    void AddGable(float width, float depth, float bottom, float height);
    void AddDome(float radius, float bottom, float height);
    // Adds all faces of another shape. `rotation` holds Euler angles in degrees.
    void AddShape(const Shape& other, const Vec3& at, const Vec3& rotation = {}, float scale = 1);
};

}  // namespace Pack
