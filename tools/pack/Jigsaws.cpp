#include "pack/Jigsaws.h"

#include <array>
#include <nlohmann/json.hpp>

#include "pack/Pack.h"
#include "platform/Log.h"

using Platform::Join;

namespace Pack {

namespace {

// A picture is an SVG of 480 x 480 units. It is divided into 4 x 4 cells. Each piece shows its cell, and with
// its tabs a little of the neighbouring cells.
constexpr int piecesPerSide = 4;
// In SVG units.
constexpr float cellSize = 120;
constexpr float tabLength = 0.22f * cellSize;  // length by which a tab sticks out
constexpr float margin = 24;                   // room for the shadow that the client adds during a drag

enum Side { Top, Right, Bottom, Left };
enum Edge { Hollow = -1, Straight, Tab };  // a Hollow takes the Tab of the neighbour

// Arbitrary patterns that make the pieces differ from each other.
Edge EdgeBelow(int row, int column) { return (row * 5 + column * 3) % 4 < 2 ? Tab : Hollow; }
Edge EdgeRightOf(int row, int column) { return (row * 3 + column * 7) % 4 < 2 ? Hollow : Tab; }
Edge Opposite(Edge edge) { return static_cast<Edge>(-edge); }

std::array<Edge, 4> EdgesOf(int row, int column) {
    return {row == 0 ? Straight : Opposite(EdgeBelow(row - 1, column)),
            column == piecesPerSide - 1 ? Straight : EdgeRightOf(row, column),
            row == piecesPerSide - 1 ? Straight : EdgeBelow(row, column),
            column == 0 ? Straight : Opposite(EdgeRightOf(row, column - 1))};
}

// SVG path around a piece, clockwise from its top left corner at 0, 0.
std::string Outline(const std::array<Edge, 4>& edges) {
    // Points of Bézier curves that form a tab: the distance along the edge, and outwards; 1 is cellSize.
    constexpr float curve[][2] = {{.25f, -.02f}, {.42f, -.06f}, {.41f, .04f},  {.40f, .12f},
                                  {.33f, .22f},  {.50f, .22f},  {.67f, .22f},  {.60f, .12f},
                                  {.59f, .04f},  {.58f, -.06f}, {.75f, -.02f}, {1, 0}};
    constexpr float corners[][2] = {{0, 0}, {cellSize, 0}, {cellSize, cellSize}, {0, cellSize}};
    constexpr float directions[][2] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    std::string path = "M0 0";
    for (int side : {Top, Right, Bottom, Left}) {
        auto point = [&](float along, float outwards) {
            auto& [x, y] = directions[side];
            outwards *= static_cast<float>(edges[side]);
            return Join(" ", corners[side][0] + (x * along + y * outwards) * cellSize, " ",
                        corners[side][1] + (y * along - x * outwards) * cellSize);
        };
        path += edges[side] == Straight ? "L" : "C";
        if (edges[side] == Straight)
            path += point(1, 0);
        else
            for (auto& [along, outwards] : curve) path += point(along, outwards);
    }
    return path + "Z";
}

// Returns the SVG of a piece. picture: the SVG of the whole picture. left, top: distance from the edges of
// the piece's SVG to its cell.
std::string DrawPiece(const std::string& picture, int row, int column, const std::string& outline, float left,
                      float top, float width, float height) {
    return Join(
        "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"", width, "\" height=\"", height, "\" viewBox=\"",
        -left, " ", -top, " ", width, " ", height, "\"><defs><clipPath id=\"piece\"><path d=\"", outline,
        "\"/></clipPath></defs><g clip-path=\"url(#piece)\"><g transform=\"translate(", -column * cellSize,
        " ", -row * cellSize, ")\">", picture,
        "</g></g><path fill=\"none\" stroke=\"#4a3320\" stroke-opacity=\".45\" d=\"", outline, "\"/></svg>");
}

}  // namespace

JigsawAssets ReadJigsaws(const std::filesystem::path& folder) {
    JigsawAssets jigsaws;
    // The client reads these field names, even the misspelt ones. Chips are pieces.
    auto templates = nlohmann::json::array();
    for (auto& [number, source] : ReadNumberedFiles(folder)) {
        auto& picture = source.bytes;
        // The names are those of the assets. The packer converts the SVGs to PNGs later.
        jigsaws.pictures[Join("jigsaw_", number, ".png")] = picture;
        auto chips = nlohmann::json::array();
        for (int row = 0; row < piecesPerSide; ++row)
            for (int column = 0; column < piecesPerSide; ++column) {
                auto edges = EdgesOf(row, column);
                auto marginAt = [&](Side side) { return margin + (edges[side] == Tab ? tabLength : 0); };
                float left = marginAt(Left), right = marginAt(Right), top = marginAt(Top),
                      bottom = marginAt(Bottom);
                float width = cellSize + left + right, height = cellSize + top + bottom;
                auto name = Join("jigsaw_", number, "_", row, column, ".png");
                jigsaws.pictures[name] =
                    DrawPiece(picture, row, column, Outline(edges), left, top, width, height);
                // M_x (to the right) and M_y (up): from the centre of the cell to that of the piece's SVG.
                chips.push_back({{"M_chip_name", Join(row, column)},
                                 {"M_tex_anme", name},
                                 {"M_tex_size",
                                  {{"M_x", (right - left) / 2},
                                   {"M_y", (top - bottom) / 2},
                                   {"M_w", width},
                                   {"M_h", height}}}});
            }
        templates.push_back({{"M_template_id", number}, {"M_dimention", piecesPerSide}, {"M_chips", chips}});
    }
    jigsaws.json = nlohmann::json{{"M_jon_datas", templates}}.dump();
    return jigsaws;
}

}  // namespace Pack
