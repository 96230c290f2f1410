#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace Pack {

// Comics whose panels the player puts in order. Each file is drawn as it looks in the end: six panels, which
// a traveller crosses from left to right. "data-panels" says of each, in the order in which they lie at
// first, where it belongs (1 to 6), by which doors the traveller comes and goes, and how many quarter turns
// anticlockwise it lacks: "1 7 3 0, 4 7 4 0". The trail that shows the player this way is drawn from that.
// The player can let the second to the fourth change places, and turn the fifth by a quarter, so it lacks 1
// or 3: just one way may be right.
//
// A panel has two doors on each side, numbered clockwise from the left one on top. Door 9 is the end.
struct CutComics {
    struct Clip {
        std::string name;                   // "1-4-7-3.mp4": page, panel, and the doors while it isn't turned
        std::vector<std::string> pictures;  // SVG, one for each moment
    };
    std::string json;  // Cartoon.json
    std::vector<Clip> clips;
};
CutComics CutAllComics(const std::filesystem::path& folder);
constexpr int comicRate = 10;  // pictures a second

}  // namespace Pack
