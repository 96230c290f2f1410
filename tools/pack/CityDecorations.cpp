/*
 * Builds small street and roof decorations as coloured 3D shapes and looks them up by name.
 * CityDecoration() finds the builder function for a kind, lets it fill an empty Decoration and
 * returns the result as a plain Shape. The builders stack prisms, blocks, thin cloths and striped
 * quads, with sizes and positions written as constants, so parts that touch depend on each other's
 * numbers. The caller's colour goes to the part that each builder chooses, and the other parts
 * have fixed colours.
 */
#include "pack/CityDecorations.h"

#include <map>

namespace Pack {

namespace {

const Colour wood{0.55f, 0.37f, 0.22f, 1}, darkWood{0.36f, 0.23f, 0.14f, 1}, cream{0.96f, 0.9f, 0.76f, 1},
    stone{0.74f, 0.68f, 0.58f, 1}, brass{0.93f, 0.73f, 0.32f, 1}, iron{0.2f, 0.2f, 0.23f, 1},
    green{0.33f, 0.5f, 0.25f, 1}, water{0.45f, 0.73f, 0.78f, 1};

// A shape that is built from simple parts. A house of the city is about 1 unit wide, and y is up. foot: the
// centre of a part's base. paint: the part's colour. The corners a to d of a quad start at the lower left and
// run anticlockwise; if c and d are equal, it is a triangle.
class Decoration : public Shape {
public:
    // size: width, height and depth.
    void Block(const Vec3& foot, const Vec3& size, const Colour& paint) {
        // An outline lies in the ground plane, so its second coordinate is the depth z, not the
        // height.
        Prism(RectangleOutline(size.x, size.z), foot, size.y, paint);
    }
    // `topScale` scales the outline at the top: near 0, the part ends in a point.
    void Prism(const Outline& outline, const Vec3& foot, float height, const Colour& paint,
               float topScale = 1) {
        // The part is built around the origin with its own colour and then moved to the foot. The
        // colour of the decoration itself stays as it was, and no bottom face is added.
        Shape part;
        part.colour = paint;
        part.AddSides(outline, 0, height, topScale);
        Outline top = outline;
        for (auto& corner : top) corner *= topScale;
        // A nearly pointed part needs no lid: the clock tower's roof, with 0.02, gets none, while
        // the fountain's jet, with 0.3, does.
        if (topScale > 0.1f) part.AddTop(top, height);
        AddShape(part, foot);
    }
    // A thin quad that is visible from both sides.
    void Cloth(const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d, const Colour& paint) {
        colour = paint;
        // The corners a, b and c must not lie on one line, or the cross product is zero and cannot
        // be normalised.
        Vec3 offset = glm::normalize(glm::cross(c - a, b - a)) * 0.003f;  // to the front
        Add(a + offset, b + offset, c + offset, d + offset);
        // Swapping left and right reverses the winding, so this copy faces backwards. The two
        // copies are 0.006 apart and so don't coincide.
        Add(b - offset, a - offset, d - offset, c - offset);
    }
    // A quad with vertical stripes, alternately in the given colour and cream.
    void Stripes(const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d, int count, const Colour& paint) {
        for (int i = 0; i < count; ++i) {
            // The division is done in float, as integers would give 0 for every left edge. With a
            // count of 10, stripe 3 runs from 0.3 to 0.4 of the width, along the lower edge a-b
            // and the upper edge d-c alike.
            float left = float(i) / count, right = float(i + 1) / count;
            colour = i % 2 ? cream : paint;
            Add(glm::mix(a, b, left), glm::mix(a, b, right), glm::mix(d, c, right), glm::mix(d, c, left));
        }
    }
};

// Each function below builds one kind of decoration. Its front faces -z, but the bow of a boat faces +z.

void Bench(Decoration& shape, const Colour& colour) {
    shape.Block({0, 0.07f, 0}, {0.3f, 0.02f, 0.1f}, colour);
    shape.Block({0, 0.09f, 0.05f}, {0.3f, 0.09f, 0.015f}, colour);
    for (float x : {-0.12f, 0.12f}) shape.Block({x, 0, 0}, {0.02f, 0.07f, 0.08f}, iron);
}
// A parasol above a round table with two stools.
void Parasol(Decoration& shape, const Colour& colour) {
    shape.Prism(Circle(0.012f, 4), {}, 0.42f, cream);
    shape.Prism(Circle(0.09f, 8), {0, 0.12f, 0}, 0.015f, wood);
    for (float x : {-0.16f, 0.16f}) shape.Prism(Circle(0.035f, 6), {x, 0, 0}, 0.08f, darkWood);
    auto rim = Circle(0.24f, 8);
    for (int i = 0; i < 8; ++i) {
        // The modulo joins the last corner to the first: for i = 7, b is rim[0].
        Vec2 a = rim[i], b = rim[(i + 1) % 8];
        shape.colour = i % 2 ? cream : colour;
        shape.Add({a.x, 0.34f, a.y}, {b.x, 0.34f, b.y}, {0, 0.44f, 0}, {0, 0.44f, 0});
    }
}
void Awning(Decoration& shape, const Colour& colour) {
    shape.Stripes({-0.5f, 0.3f, -0.22f}, {0.5f, 0.3f, -0.22f}, {0.5f, 0.42f, 0}, {-0.5f, 0.42f, 0}, 10,
                  colour);
    // The hanging front edge has the same x range and stripe count as the roof above, so that the
    // stripes continue without a break.
    shape.Stripes({-0.5f, 0.25f, -0.22f}, {0.5f, 0.25f, -0.22f}, {0.5f, 0.3f, -0.22f}, {-0.5f, 0.3f, -0.22f},
                  10, colour);
}
void Stall(Decoration& shape, const Colour& colour) {
    for (float x : {-0.21f, 0.21f})
        for (float z : {-0.11f, 0.11f}) shape.Block({x, 0, z}, {0.02f, 0.36f, 0.02f}, darkWood);
    shape.Block({0, 0, 0}, {0.42f, 0.13f, 0.2f}, wood);
    const Colour fruits[]{{0.85f, 0.3f, 0.2f, 1}, {0.95f, 0.68f, 0.2f, 1}, {0.5f, 0.68f, 0.3f, 1}};
    for (int i = 0; i < 3; ++i)
        shape.Block({-0.13f + 0.13f * i, 0.13f, -0.02f}, {0.1f, 0.035f, 0.12f}, fruits[i]);
    shape.Stripes({-0.26f, 0.32f, -0.17f}, {0.26f, 0.32f, -0.17f}, {0.26f, 0.42f, 0}, {-0.26f, 0.42f, 0}, 8,
                  colour);
    // A striped quad has only one front, so the back half of the roof starts at +x to face +z.
    shape.Stripes({0.26f, 0.32f, 0.17f}, {-0.26f, 0.32f, 0.17f}, {-0.26f, 0.42f, 0}, {0.26f, 0.42f, 0}, 8,
                  colour);
}
void Fountain(Decoration& shape, const Colour& colour) {
    shape.Prism(Circle(0.3f, 10), {}, 0.09f, stone);
    // The water ends at 0.095, just above the stone at 0.09, so it covers the middle and leaves a
    // stone ring 0.04 wide.
    shape.Prism(Circle(0.26f, 10), {0, 0.005f, 0}, 0.09f, water);
    shape.Prism(Circle(0.045f, 6), {}, 0.26f, stone);
    shape.Prism(Circle(0.07f, 8), {0, 0.2f, 0}, 0.05f, stone, 1.8f);
    shape.Prism(Circle(0.11f, 8), {0, 0.206f, 0}, 0.05f, water);
    shape.Prism(Circle(0.03f, 6), {0, 0.25f, 0}, 0.12f, colour, 0.3f);
}
void Barrel(Decoration& shape, const Colour& colour) {
    shape.Prism(Circle(0.05f, 8), {}, 0.06f, colour, 1.15f);
    // The lower half widens to 0.05 * 1.15 = 0.0575, which has to be the radius here for the
    // halves to meet. The factor 0.87 brings it back to about 0.05.
    shape.Prism(Circle(0.0575f, 8), {0, 0.06f, 0}, 0.06f, colour, 0.87f);
}
void Crates(Decoration& shape, const Colour& colour) {
    shape.Block({-0.07f, 0, 0}, {0.12f, 0.1f, 0.12f}, colour);
    shape.Block({0.07f, 0, 0.02f}, {0.12f, 0.1f, 0.12f}, wood);
    shape.Block({-0.01f, 0.1f, 0.01f}, {0.11f, 0.09f, 0.11f}, colour);
}
void Flowers(Decoration& shape, const Colour& colour) {
    shape.Block({}, {0.4f, 0.05f, 0.13f}, wood);
    shape.Block({0, 0.05f, 0}, {0.37f, 0.03f, 0.1f}, green);
    // The flowers stand in a zigzag from x = -0.15 to 0.15; numbers 0, 3 and 6 are cream.
    for (int i = 0; i < 7; ++i)
        shape.Block({-0.15f + 0.05f * i, 0.08f, i % 2 ? 0.025f : -0.025f}, {0.03f, 0.03f, 0.03f},
                    i % 3 ? colour : cream);
}
void Hedge(Decoration& shape, const Colour& colour) { shape.Block({}, {1, 0.12f, 0.1f}, colour); }

void Boat(Decoration& shape, const Colour& colour) {
    // The bow is there twice, as AddTop() needs an even number of corners.
    const Outline rim{{-0.1f, -0.24f}, {0.1f, -0.24f}, {0.14f, 0},     {0.11f, 0.2f},
                      {0, 0.36f},      {0, 0.36f},     {-0.11f, 0.2f}, {-0.14f, 0}};
    Outline keel = rim;
    for (auto& corner : keel) corner *= 0.72f;
    // The inverse scale brings the top back to the rim's size: the bow is at z = 0.36 * 0.72 =
    // 0.259 below and at 0.36 above.
    shape.Prism(keel, {0, 0, 0}, 0.1f, colour, 1 / 0.72f);
    Outline deck = rim;
    for (auto& corner : deck) corner *= 0.86f;
    // The deck ends at 0.103, just above the hull's lid at 0.1, and being smaller it leaves a
    // coloured edge around it.
    shape.Prism(deck, {0, 0.095f, 0}, 0.008f, wood);
    for (float z : {-0.1f, 0.08f}) shape.Block({0, 0.1f, z}, {0.2f, 0.02f, 0.035f}, cream);
}
void SailingBoat(Decoration& shape, const Colour& colour) {
    Boat(shape, colour);
    shape.Prism(Circle(0.012f, 5), {0, 0.1f, 0.04f}, 0.75f, darkWood);
    // Both sails are triangles, on either side of the mast at z = 0.04: this one towards the
    // stern, the next towards the bow.
    shape.Cloth({0, 0.2f, 0.02f}, {0, 0.2f, -0.26f}, {0, 0.82f, 0.02f}, {0, 0.82f, 0.02f}, cream);
    shape.Cloth({0, 0.22f, 0.33f}, {0, 0.22f, 0.06f}, {0, 0.7f, 0.06f}, {0, 0.7f, 0.06f}, colour);
}
void Flag(Decoration& shape, const Colour& colour) {
    shape.Prism(Circle(0.01f, 4), {}, 0.42f, cream);
    shape.Cloth({0.01f, 0.28f, 0}, {0.2f, 0.26f, -0.02f}, {0.2f, 0.38f, -0.02f}, {0.01f, 0.4f, 0}, colour);
}
void Chimney(Decoration& shape, const Colour& colour) {
    shape.Block({}, {0.11f, 0.3f, 0.11f}, colour);
    shape.Block({0, 0.3f, 0}, {0.14f, 0.03f, 0.14f}, stone);
}
void ClockTower(Decoration& shape, const Colour& colour) {
    shape.Block({}, {0.42f, 0.78f, 0.42f}, colour);
    shape.Block({0, 0.36f, 0}, {0.46f, 0.04f, 0.46f}, cream);
    shape.Block({0, 0.78f, 0}, {0.5f, 0.05f, 0.5f}, cream);
    shape.Prism(RectangleOutline(0.5f, 0.5f), {0, 0.83f, 0}, 0.4f, {0.25f, 0.34f, 0.4f, 1}, 0.02f);
    for (float side : {0, 90, 180, 270}) {
        // AddTop() makes horizontal faces, hence the detour. The heights become distances from the
        // tower's axis: the wall is at 0.21, the brass rim at 0.212, the dial at 0.214 and the
        // hands end at 0.216, so each layer shows in front of the last.
        Decoration face;  // of the clock, lying flat above the origin until it is rotated
        face.colour = brass;
        face.AddTop(Circle(0.15f), 0.212f);
        face.colour = cream;
        face.AddTop(Circle(0.125f), 0.214f);
        face.Block({0, 0.214f, 0.05f}, {0.016f, 0.002f, 0.1f}, iron);
        face.Block({0.035f, 0.214f, 0}, {0.07f, 0.002f, 0.016f}, iron);
        Shape upright;
        upright.AddShape(face, {}, {-90, 0, 0});
        // Turning the face upright and turning it to its side are separate steps, so the result
        // doesn't depend on how AddShape() combines angles. Centred at 0.58 with radius 0.15, the
        // clock fits between the band, which ends at 0.4, and the ledge at 0.78.
        shape.AddShape(upright, {0, 0.58f, 0}, {0, side, 0});
    }
}
// Columns under a gable, for the entrance of a public building.
void Portico(Decoration& shape, const Colour& colour) {
    shape.Block({}, {0.9f, 0.05f, 0.26f}, stone);
    for (int i = 0; i < 4; ++i)
        shape.Prism(Circle(0.035f, 8), {-0.36f + 0.24f * i, 0.05f, -0.08f}, 0.5f, colour, 0.88f);
    shape.Block({0, 0.55f, 0}, {0.92f, 0.06f, 0.26f}, colour);
    // Block() and Prism() colour only their own parts, so the colour must be set before quads are
    // added directly.
    shape.colour = colour;
    shape.Add({-0.46f, 0.61f, -0.13f}, {0.46f, 0.61f, -0.13f}, {0, 0.82f, -0.13f}, {0, 0.82f, -0.13f});
    shape.colour = {0.62f, 0.4f, 0.32f, 1};
    // The roof reaches 0.02 beyond the gable at the front.
    shape.Add({-0.48f, 0.6f, 0.13f}, {-0.48f, 0.6f, -0.15f}, {0, 0.83f, -0.15f}, {0, 0.83f, 0.13f});
    shape.Add({0.48f, 0.6f, -0.15f}, {0.48f, 0.6f, 0.13f}, {0, 0.83f, 0.13f}, {0, 0.83f, -0.15f});
}
void Sign(Decoration& shape, const Colour& colour) {
    shape.Block({}, {0.5f, 0.15f, 0.03f}, darkWood);
    // The panel's front is at z = -0.022 and the board's at -0.015, so the panel stands out, with
    // a margin of 0.02 all round.
    shape.Block({0, 0.02f, -0.012f}, {0.46f, 0.11f, 0.02f}, colour);
}
// A fish on a pole, as a shop sign.
void Fish(Decoration& shape, const Colour& colour) {
    shape.Prism(Circle(0.012f, 4), {}, 0.16f, iron);
    shape.Cloth({-0.2f, 0.24f, 0}, {0, 0.15f, 0}, {0.12f, 0.24f, 0}, {0, 0.33f, 0}, colour);
    shape.Cloth({0.1f, 0.24f, 0}, {0.22f, 0.16f, 0}, {0.17f, 0.24f, 0}, {0.22f, 0.32f, 0}, colour);
    // The eye is thicker than the cloth, so it shows on both sides.
    shape.Block({-0.1f, 0.25f, 0}, {0.025f, 0.025f, 0.02f}, cream);
}
// Three balls, the sign of a pawnbroker.
void GoldenBalls(Decoration& shape, const Colour& colour) {
    shape.Block({0, 0.16f, 0}, {0.24f, 0.015f, 0.015f}, iron);
    shape.colour = colour;
    // Here y is a height. The middle ball hangs lowest and reaches down to -0.02, below the
    // origin.
    for (Vec2 at : {Vec2(-0.08f, 0.06f), Vec2(0.08f, 0.06f), Vec2(0, -0.02f)}) {
        Shape ball;
        ball.colour = colour;
        ball.AddSides(Circle(0.02f, 8), 0, 0.04f, 2.6f);
        // The lower half widens to 0.02 * 2.6 = 0.052, the radius at which this half starts.
        ball.AddSides(Circle(0.052f, 8), 0.04f, 0.08f, 0.4f);
        shape.AddShape(ball, {at.x, at.y, 0});
    }
}
void Telescope(Decoration& shape, const Colour& colour) {
    Shape tube;
    tube.colour = colour;
    tube.AddSides(Circle(0.05f, 8), 0, 0.5f, 1.25f);
    tube.colour = iron;
    // The lid's radius is the tube's at its wide end, 0.05 * 1.25.
    tube.AddTop(Circle(0.0625f, 8), 0.5f);
    shape.AddShape(tube, {}, {-50, 0, 0});
}

}  // namespace

// Returns an empty optional if the kind is unknown. Names must match exactly, in lower case.
std::optional<Shape> CityDecoration(std::string_view kind, const Colour& colour) {
    // The map is built once, on the first call. Its keys may be views because they refer to string
    // literals, which last as long as the program.
    static const std::map<std::string_view, void (*)(Decoration&, const Colour&)> kinds{
        {"awning", Awning},      {"barrel", Barrel},
        {"bench", Bench},        {"boat", Boat},
        {"chimney", Chimney},    {"clocktower", ClockTower},
        {"crates", Crates},      {"fish", Fish},
        {"flag", Flag},          {"flowers", Flowers},
        {"fountain", Fountain},  {"goldenballs", GoldenBalls},
        {"hedge", Hedge},        {"parasol", Parasol},
        {"portico", Portico},    {"sailingboat", SailingBoat},
        {"sign", Sign},          {"stall", Stall},
        {"telescope", Telescope}};
    auto found = kinds.find(kind);
    if (found == kinds.end()) return {};
    Decoration decoration;
    found->second(decoration, colour);
    // Decoration has no data members of its own, so nothing is lost in the conversion to Shape.
    return decoration;
}

}  // namespace Pack
