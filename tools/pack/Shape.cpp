// Builds the meshes of the city map's buildings and decorations. Each surface is a face with four corners.
#include "pack/Shape.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Pack {

constexpr float pi = std::numbers::pi_v<float>;

Vec3 Face::Normal() const {
    // A triangle is a face with two equal corners, so one of its edges has no length. The opposite edge then
    // takes its place.
    Vec3 bottomEdge = corners[1] - corners[0], leftEdge = corners[3] - corners[0];
    if (glm::dot(bottomEdge, bottomEdge) < 1e-6f) bottomEdge = corners[2] - corners[3];
    if (glm::dot(leftEdge, leftEdge) < 1e-6f) leftEdge = corners[2] - corners[1];
    return glm::normalize(glm::cross(leftEdge, bottomEdge));  // The coordinates are left-handed.
}

Outline RectangleOutline(float width, float depth) {
    float x = width / 2, z = depth / 2;
    return {{-x, -z}, {x, -z}, {x, z}, {-x, z}};
}
Outline Circle(float radius, int sides) {
    Outline outline;
    for (int i = 0; i < sides; ++i) {
        float angle = 2 * pi * i / sides;
        outline.push_back({std::sin(angle) * radius, -std::cos(angle) * radius});
    }
    return outline;
}

void Shape::Add(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Rectangle uv) {
    faces.push_back(
        {{a, b, c, d},
         {Vec2(uv.x, uv.y), Vec2(uv.Right(), uv.y), Vec2(uv.Right(), uv.Top()), Vec2(uv.x, uv.Top())},
         colour});
}
void Shape::AddSides(const Outline& outline, float bottom, float top, float topScale, float repeats) {
    for (size_t i = 0; i < outline.size(); ++i) {
        // The y of an outline is the z of the shape.
        Vec2 a = outline[i], b = outline[(i + 1) % outline.size()], c = b * topScale, d = a * topScale;
        // The texture runs around the whole outline, `repeats` times. If `repeats` is 0, its left half shows
        // the front of a house instead, and its right half any other wall.
        float wallWidth = 1.0f / outline.size();  // as a fraction of the way around the outline
        Rectangle continued{i * wallWidth * repeats, 0, wallWidth * repeats, 1};
        Rectangle frontOrOther{i == 0 ? 0 : 0.5f, 0, 0.5f, 1};
        Add({a.x, bottom, a.y}, {b.x, bottom, b.y}, {c.x, top, c.y}, {d.x, top, d.y},
            repeats > 0 ? continued : frontOrOther);
    }
}
void Shape::AddTop(const Outline& outline, float height) {
    // Cuts the polygon into parallel strips. In a hexagon, they have the corners 0, 1, 4, 5 and 1, 2, 3, 4.
    auto at = [&](size_t i) { return Vec3(outline[i].x, height, outline[i].y); };
    for (size_t i = 0; i + 1 < outline.size() / 2; ++i)
        Add(at(i), at(i + 1), at(outline.size() - 2 - i), at(outline.size() - 1 - i));
}

void Shape::AddGableRoof(float width, float depth, float bottom, float height) {
    // The slopes stick out over the walls on all sides.
    float x = width / 2 + 0.06f, z = depth / 2 + 0.08f, top = bottom + height, low = bottom - 0.04f;
    Add({-x, low, -z}, {x, low, -z}, {x, top, 0}, {-x, top, 0});
    Add({x, low, z}, {-x, low, z}, {-x, top, 0}, {x, top, 0});
    // The triangular walls at both ends of the ridge. They aren't tiled, so they only show a piece of the
    // roof's texture from within one tile. Without the gap, single pixels of them show through the slopes.
    float end = width / 2, gap = 0.005f;
    low -= gap, top -= gap;
    constexpr Rectangle partOfRoofTile{0.1f, 0.45f, 0.05f, 0.05f};
    Add({end, low, -z}, {end, low, z}, {end, top, 0}, {end, top, 0}, partOfRoofTile);
    Add({-end, low, z}, {-end, low, -z}, {-end, top, 0}, {-end, top, 0}, partOfRoofTile);
}
void Shape::AddDome(float radius, float bottom, float height) {
    constexpr int rings = 5;  // of walls, each narrower than the one below
    for (int ring = 0; ring < rings; ++ring) {
        // Angles above the horizon, of the lower and the upper edge of the ring.
        float lower = pi / 2 * ring / rings, upper = pi / 2 * (ring + 1) / rings;
        // At the top, rounding can make the cosine slightly negative.
        float topScale = std::max(std::cos(upper) / std::cos(lower), 0.001f);
        AddSides(Circle(radius * std::cos(lower)), bottom + height * std::sin(lower),
                 bottom + height * std::sin(upper), topScale, /*repeats=*/1);
    }
}

void Shape::AddShape(const Shape& other, const Vec3& at, const Vec3& rotation, float scale) {
    auto quaternion = Platform::FromEuler(rotation);
    for (auto face : other.faces) {
        for (auto& corner : face.corners) corner = at + quaternion * (corner * scale);
        faces.push_back(face);
    }
}

}  // namespace Pack
