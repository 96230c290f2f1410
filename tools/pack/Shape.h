#pragma once
#include <array>
#include <vector>

#include "platform/Math.h"

// Meshes of the city map, built from quads. y is up. Their light is computed in advance, for lightmaps:
// textures that the client multiplies with the colours of the mesh.
namespace Pack {

using Platform::Colour, Platform::Rectangle, Platform::Vec2, Platform::Vec3;

// A quad. Its corners start at the lower left one and run anticlockwise, as seen from outside.
struct Face {
    std::array<Vec3, 4> corners;
    std::array<Vec2, 4> uv;
    Colour colour;
    // Objects cast the shadows of simple boxes, all in one list. This is the index of the box that must not
    // shade the face, because it belongs to the same object; -1 for none.
    int shadowBox = -1;
    // The face's area, in pixels. It is the same on the lightmaps for the day, dusk and night.
    int lightmapX = 0, lightmapY = 0, lightmapWidth = 0, lightmapHeight = 0;

    // A point on the face, from corners[0] (0, 0) to corners[2] (1, 1).
    Vec3 At(float u, float v) const {
        return glm::mix(glm::mix(corners[0], corners[1], u), glm::mix(corners[3], corners[2], u), v);
    }
    Vec3 Normal() const;  // points outwards
};

// The corners of a horizontal polygon (x, z), anticlockwise as seen from above.
using Outline = std::vector<Vec2>;
// These outlines have their centre at (0, 0).
Outline RectangleOutline(float width, float depth);
Outline Circle(float radius, int sides = 12);

// The faces of one mesh, relative to its position.
struct Shape {
    Vec3 position{0};
    std::vector<Face> faces;
    float lightmapDensity = 26;  // lightmap pixels per unit
    Colour colour;               // vertex colour of the faces that are added next

    // Adds a face with these corners. `uv` is the part of the texture that it shows.
    void Add(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Rectangle uv = {0, 0, 1, 1});
    // Adds a wall on each side of an outline, from the height `bottom` to `top`. `topScale` scales the
    // outline at the top. The texture is repeated `repeats` times around the outline. If that is 0, the left
    // half of the texture covers the first wall, a house's front, and the right half each other wall.
    void AddSides(const Outline& outline, float bottom, float top, float topScale = 1, float repeats = 0);
    // Fills an outline with horizontal quads at this height. It must have an even number of corners.
    void AddTop(const Outline& outline, float height);
    // Roofs start at `bottom`, and `height` is that of the roof alone. A gable roof has two slopes and a
    // ridge along x.
    void AddGableRoof(float width, float depth, float bottom, float height);
    void AddDome(float radius, float bottom, float height);
    // Adds all faces of another shape, and moves them to `at`. The other shape's `position` is ignored.
    // `rotation` holds Euler angles in degrees.
    void AddShape(const Shape& other, const Vec3& at, const Vec3& rotation = {}, float scale = 1);
};

}  // namespace Pack
