#include "pack/Comics.h"

#include <nlohmann/json.hpp>
#include <sstream>

#include "pack/Pack.h"
#include "platform/Log.h"

using Platform::Join;

namespace Pack {

namespace {

constexpr int columns = 3, firstLevel = 1000, moments = 10, end = 9;
constexpr float side = 150;

struct Point {
    float x, y;
};
// Just outside of the panel, so that the traveller comes in whole; the end lies within.
Point PlaceOf(int door) {
    constexpr float near = side / 3, far = side - near, out = 20, beyond = side + out;
    constexpr Point doors[] = {{near, -out},  {far, -out},   {beyond, near},
                               {beyond, far}, {far, beyond}, {near, beyond},
                               {-out, far},   {-out, near},  {side / 2, side * 0.6f}};
    return doors[door - 1];
}

struct Panel {
    int place, entrance, exit, turns;

    bool IsFine() const {
        auto within = [](int number, int first, int last) { return number >= first && number <= last; };
        return within(place, 1, 6) && within(entrance, 1, 8) && within(exit, 1, end) && within(turns, 0, 3);
    }

    // The number that a door has while the panel isn't turned yet.
    int DoorBefore(int door) const { return door == end ? end : (door - 1 + 2 * turns) % 8 + 1; }

    std::string Draw(const std::string& page, int moment) const {
        Point from = PlaceOf(entrance), to = PlaceOf(exit), middle{side / 2, side / 2};
        float t = static_cast<float>(moment) / (moments - 1), a = (1 - t) * (1 - t), b = 2 * t * (1 - t),
              c = t * t;
        float left = static_cast<float>((place - 1) % columns) * side,
              top = static_cast<float>((place - 1) / columns) * side;
        return Join(
            "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"", side, "\" height=\"", side,
            "\"><g transform=\"rotate(", 90 * turns, " ", side / 2, " ", side / 2,
            ")\"><g transform=\"translate(", -left, " ", -top, ")\">", page, "</g><use href=\"#traveller",
            moment / 2 % 2, "\" x=\"", a * from.x + b * middle.x + c * to.x, "\" y=\"",
            a * from.y + b * middle.y + c * to.y,
            "\"/><rect width=\"150\" height=\"150\" fill=\"none\" stroke=\"#fbf3e0\" stroke-width=\"8\"/>"
            "<rect x=\"4\" y=\"4\" width=\"142\" height=\"142\" fill=\"none\" stroke=\"#4a3222\" "
            "stroke-width=\"2\"/></g></svg>");
    }
};

}  // namespace

CutComics CutAllComics(const std::filesystem::path& folder) {
    CutComics cut;
    auto levels = nlohmann::json::array();
    for (auto& [number, page] : ReadDrawings(folder)) {
        std::istringstream list(AttributeOf(page, "data-panels"));
        auto panels = nlohmann::json::array();
        Panel panel{};
        for (char comma; list >> panel.place >> panel.entrance >> panel.exit >> panel.turns; list >> comma) {
            if (!panel.IsFine()) break;
            auto name = Join(number, "-", panels.size() + 1, "-", panel.DoorBefore(panel.entrance), "-",
                             panel.DoorBefore(panel.exit));
            panels.push_back({{"M_names", {name}}});
            auto& clip = cut.clips.emplace_back(CutComics::Clip{name + ".mp4", {}});
            for (int i = 0; i < moments; ++i) clip.pictures.push_back(panel.Draw(page, i));
        }
        if (panels.size() != 6)
            Platform::Log::Error("comic ", number, ": panel ", panels.size() + 1,
                                 " of 6 is not told properly");
        levels.push_back({{"Item_id", firstLevel + number}, {"M_cartoons", panels}});
    }
    cut.json = nlohmann::json{{"M_cartoons", levels}}.dump();
    return cut;
}

}  // namespace Pack
