// Packs the comics. On each page, a traveller flies through the panels, one after the other. At the start,
// three of them are in the wrong order, and one is turned. The player must put them right.
//
// The traveller enters and leaves a panel by two of the eight doors on its edge. Doors are numbered by their
// position, so a door's number changes when its panel is turned:
//      1 2
//    8     3
//    7     4
//      6 5
#include "pack/Comics.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <sstream>

#include "pack/Pack.h"
#include "platform/Log.h"

using Platform::Join;

namespace Pack {

namespace {

constexpr int columns = 3;         // panels in a row of the page
constexpr int framesPerCell = 10;  // frames of a square panel's clip; a long panel has twice as many
constexpr int endDoor = 9;         // no real door: the end of the traveller's way, inside the last panel
constexpr float side = 150;        // width and height of a panel

struct Point {
    float x, y;
};
constexpr Point middle{side / 2, side / 2};
// Position of a door in the coordinates of a square panel. Doors 1 to 8 are a little outside the panel, so
// that the traveller flies in and out.
Point DoorPosition(int door) {
    constexpr float near = side / 3, far = side - near, out = 20, beyond = side + out;
    constexpr Point doors[] = {{near, -out},  {far, -out},   {beyond, near},
                               {beyond, far}, {far, beyond}, {near, beyond},
                               {-out, far},   {-out, near},  {side / 2, side * 0.6f}};
    return doors[door - 1];
}

struct Panel {
    int place;           // on the solved page, from 1 to 6
    int entrance, exit;  // doors of the solved page, where no panel is turned
    int turns;           // by how many quarter turns clockwise the panel is turned now
    int cells = 1;       // 2 for a long panel, which also covers the next place

    bool IsValid() const {
        auto within = [](int number, int first, int last) { return number >= first && number <= last; };
        return within(place, 1, 6) && within(entrance, 1, 8) && within(exit, 1, endDoor) &&
               within(turns, 0, 3);
    }

    // The present number of a door of the solved page. Each quarter turn moves a door by two positions.
    int DoorAfterTurns(int door) const { return door == endDoor ? endDoor : (door - 1 + 2 * turns) % 8 + 1; }

    float Width() const { return side * static_cast<float>(cells); }
    Point Stretch(Point point) const { return {point.x * static_cast<float>(cells), point.y}; }

    // A point of the traveller's way, a Bézier curve from door to door. progress: from 0 to 1.
    Point PointAt(float progress) const {
        Point from = DoorPosition(entrance), to = DoorPosition(exit);
        float a = (1 - progress) * (1 - progress), b = 2 * progress * (1 - progress), c = progress * progress;
        return Stretch({a * from.x + b * middle.x + c * to.x, a * from.y + b * middle.y + c * to.y});
    }

    // A line with arrows along the traveller's way. Two panels fit together if the line continues.
    std::string DrawTrail() const {
        Point from = Stretch(DoorPosition(entrance)), to = Stretch(DoorPosition(exit)),
              bend = Stretch(middle);
        auto curve = Join("<path d=\"M", from.x, " ", from.y, "Q", bend.x, " ", bend.y, " ", to.x, " ", to.y,
                          "\" fill=\"none\" ");
        auto trail = curve + "stroke=\"#4a3222\" stroke-width=\"11\" opacity=\"0.45\"/>" + curve +
                     "stroke=\"#f6d98a\" stroke-width=\"8\" opacity=\"0.75\"/>";
        for (float progress : {0.3f, 0.5f, 0.7f}) {
            constexpr float step = 0.01f, degreesPerRadian = 57.29578f;
            Point at = PointAt(progress), next = PointAt(progress + step);
            trail += Join(
                "<path d=\"M-4 -6L4 0L-4 6\" fill=\"none\" stroke=\"#4a3222\" stroke-width=\"2.5\" "
                "stroke-linecap=\"round\" stroke-linejoin=\"round\" transform=\"translate(",
                at.x, " ", at.y, ")rotate(", degreesPerRadian * std::atan2(next.y - at.y, next.x - at.x),
                ")\"/>");
        }
        return trail;
    }

    int FrameCount() const { return framesPerCell * cells; }
    // page: SVG of the solved page, of which the panel shows a part. It also has the two pictures of the
    // traveller, which alternate.
    std::string DrawFrame(const std::string& page, int frame) const {
        int lastFrame = FrameCount() - 1;
        Point traveller = PointAt(static_cast<float>(frame) / static_cast<float>(lastFrame));
        // The panel keeps showing the last frame while the traveller is in the next panel.
        bool isTravellerGone = exit != endDoor && frame == lastFrame;
        float left = static_cast<float>((place - 1) % columns) * side,
              top = static_cast<float>((place - 1) / columns) * side;
        return Join("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"", Width(), "\" height=\"", side,
                    "\"><g transform=\"rotate(", 90 * turns, " ", middle.x, " ", middle.y,
                    ")\"><g transform=\"translate(", -left, " ", -top, ")\">", page, "</g>", DrawTrail(),
                    isTravellerGone ? ""
                                    : Join("<use href=\"#traveller", frame / 2 % 2, "\" x=\"", traveller.x,
                                           "\" y=\"", traveller.y, "\"/>"),
                    "<rect width=\"", Width(),
                    "\" height=\"150\" fill=\"none\" stroke=\"#fbf3e0\" stroke-width=\"8\"/>"
                    "<rect x=\"4\" y=\"4\" width=\"",
                    Width() - 8,
                    "\" height=\"142\" fill=\"none\" stroke=\"#4a3222\" stroke-width=\"2\"/></g></svg>");
    }
};

// Whether each panel's exit leads to the entrance of the next one, and the last one has the end.
bool ReachesTheEnd(const std::vector<Panel>& panels) {
    // Each exit leads to the opposite door of the next panel: door 3 (right) to door 8 (left), and so on.
    constexpr int nextEntrance[] = {0, 6, 5, 8, 7, 2, 1, 4, 3};
    int exit = 4;  // of an imaginary panel before the first one, so that the traveller comes from the left
    for (auto& panel : panels) {
        if (exit == endDoor || panel.DoorAfterTurns(panel.entrance) != nextEntrance[exit]) return false;
        exit = panel.DoorAfterTurns(panel.exit);
    }
    return exit == endDoor;
}

// Counts the solutions that the player can reach by reordering panels 2, 3 and 4, and by turning panel 5 by a
// quarter. Half turns don't count: after the first quarter, panel 4 wouldn't lead into panel 5 yet, and the
// client refuses such turns.
int CountSolutions(const std::vector<Panel>& panels) {
    int solutions = 0, order[] = {1, 2, 3};
    do {
        auto moved = panels;
        for (int i = 0; i < 3; ++i) moved[i + 1] = panels[order[i]];
        for (int quarterTurns : {0, 1, 3}) {  // three to the right are one to the left
            moved[4].turns = (panels[4].turns + quarterTurns) % 4;
            solutions += ReachesTheEnd(moved);
        }
    } while (std::next_permutation(std::begin(order), std::end(order)));
    return solutions;
}

// The same for a page whose second panel is long, and points down at first. When the player swings it to the
// left, it becomes the first panel, upright. When it points to the right, it's the second again, upside down.
// The player can also reorder the three panels around it.
int CountSolutionsWithLongPanel(const std::vector<Panel>& panels) {
    int solutions = 0, order[] = {0, 2, 3};
    do {
        const Panel &a = panels[order[0]], &b = panels[order[1]], &c = panels[order[2]];
        const Panel &longPanel = panels[1], &last = panels[4];
        solutions += ReachesTheEnd({longPanel, a, b, c, last});
        solutions += 2 * ReachesTheEnd({a, longPanel, b, c, last});
    } while (std::next_permutation(std::begin(order), std::end(order)));
    return solutions;
}

}  // namespace

ComicAssets ReadComics(const std::filesystem::path& folder) {
    ComicAssets comics;
    auto entries = nlohmann::json::array();  // of the asset Cartoon.json, one for each page
    for (auto& [number, source] : ReadNumberedFiles(folder)) {
        auto& page = source.bytes;
        std::istringstream list(SvgAttribute(page, "data-panels"));
        // The Item_id of page 3 is 1003 or 2003. The client chooses the template of the panels by the
        // thousands.
        bool hasLongPanel = SvgAttribute(page, "data-template") == "2000";
        auto clipNames = nlohmann::json::array();  // for each panel
        size_t panelCount = hasLongPanel ? 5 : 6;
        std::vector<Panel> panels;  // in their initial order
        // data-panels="1 7 3 0, 4 7 4 0, ...": place, entrance, exit and initial turns of each panel.
        Panel panel{};
        for (char comma; list >> panel.place >> panel.entrance >> panel.exit >> panel.turns; list >> comma) {
            panel.cells = hasLongPanel && panels.size() == 1 ? 2 : 1;
            if (!panel.IsValid()) break;
            panels.push_back(panel);
            // The client reads the numbers of the entrance and the exit from the name.
            auto name = Join(number, "-", clipNames.size() + 1, "-", panel.DoorAfterTurns(panel.entrance),
                             "-", panel.DoorAfterTurns(panel.exit));
            clipNames.push_back({{"M_names", {name}}});
            auto& clip = comics.clips.emplace_back(ComicAssets::Clip{name + ".mp4", {}});
            for (int i = 0; i < panel.FrameCount(); ++i) clip.pictures.push_back(panel.DrawFrame(page, i));
        }
        auto line =
            std::count(page.begin(), page.begin() + std::min(page.find("data-panels"), page.size()), '\n');
        auto report = [&](const auto&... parts) { source.ReportError(static_cast<int>(line) + 1, parts...); };
        for (auto* id : {"traveller0", "traveller1"})
            if (page.find(Join("id=\"", id, "\"")) == page.npos)
                report("no element has the id ", id, ", a picture of the traveller");
        if (panels.size() != panelCount)
            report("data-panels: panel ", panels.size() + 1, " of ", panelCount,
                   " is missing or invalid; it must look like \"1 7 3 0\"");
        else if (ReachesTheEnd(panels))
            report("data-panels: the page is already solved at the start");
        else if (int solutions = hasLongPanel ? CountSolutionsWithLongPanel(panels) : CountSolutions(panels);
                 solutions != 1)
            report("data-panels: the page has ", solutions, " solutions instead of 1");
        entries.push_back({{"Item_id", (hasLongPanel ? 2000 : 1000) + number}, {"M_cartoons", clipNames}});
    }
    comics.json = nlohmann::json{{"M_cartoons", entries}}.dump();
    return comics;
}

}  // namespace Pack
