#include "pack/Jigsaws.h"

#include <array>
#include <nlohmann/json.hpp>

#include "pack/Pack.h"
#include "platform/Log.h"

using Platform::Join;

namespace Pack {

namespace {

constexpr int piecesPerSide = 4;
// In SVG units.
constexpr float cell = 120;                // side of a piece without its tabs
constexpr float tabLength = 0.22f * cell;  // length by which a tab sticks out
constexpr float margin = 24;               // room for the outline and the shadow around a piece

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
    // Points of Bézier curves that form a tab: the distance along the edge, and outwards; in cells.
    constexpr float curve[][2] = {{.25f, -.02f}, {.42f, -.06f}, {.41f, .04f},  {.40f, .12f},
                                  {.33f, .22f},  {.50f, .22f},  {.67f, .22f},  {.60f, .12f},
                                  {.59f, .04f},  {.58f, -.06f}, {.75f, -.02f}, {1, 0}};
    constexpr float corners[][2] = {{0, 0}, {cell, 0}, {cell, cell}, {0, cell}};
    constexpr float directions[][2] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    std::string path = "M0 0";
    for (int side : {Top, Right, Bottom, Left}) {
        auto point = [&](float along, float outwards) {
            auto& [x, y] = directions[side];
            outwards *= static_cast<float>(edges[side]);
            return Join(" ", corners[side][0] + (x * along + y * outwards) * cell, " ",
                        corners[side][1] + (y * along - x * outwards) * cell);
        };
        path += edges[side] == Straight ? "L" : "C";
        if (edges[side] == Straight)
            path += point(1, 0);
        else
            for (auto& [along, outwards] : curve) path += point(along, outwards);
    }
    return path + "Z";
}

// Returns the SVG of a piece. picture: the whole picture. left, top: the distance from the edge of the
// piece's SVG to the cell.
std::string DrawPiece(const std::string& picture, int row, int column, const std::string& outline, float left,
                      float top, float width, float height) {
    return Join(
        "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"", width, "\" height=\"", height, "\" viewBox=\"",
        -left, " ", -top, " ", width, " ", height, "\"><defs><clipPath id=\"piece\"><path d=\"", outline,
        "\"/></clipPath></defs><path transform=\"translate(3 5)\" fill-opacity=\".3\" d=\"", outline,
        "\"/><g clip-path=\"url(#piece)\"><g transform=\"translate(", -column * cell, " ", -row * cell,
        ")\">", picture, "</g></g><path fill=\"none\" stroke=\"#fff4dc\" stroke-opacity=\".6\" d=\"", outline,
        "\"/></svg>");
}

}  // namespace

JigsawAssets ReadJigsaws(const std::filesystem::path& folder) {
    JigsawAssets jigsaws;
    // The client reads these field names, even the misspelt ones.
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
                float width = cell + left + right, height = cell + top + bottom;
                auto name = Join("jigsaw_", number, "_", row, column, ".png");
                jigsaws.pictures[name] =
                    DrawPiece(picture, row, column, Outline(edges), left, top, width, height);
                // M_x and M_y (upwards): from the centre of the cell to that of the piece's picture.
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
