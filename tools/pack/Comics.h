#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace Pack {

// Comics whose panels the player puts in order. Each SVG file shows a solved page: six panels, and a
// traveller who passes through all of them. The attribute data-panels="1 7 3 0, 4 7 4 0, ..." describes the
// panels in their initial order, each by four numbers: its place on the solved page (1 to 6), the doors by
// which the traveller enters and leaves, and by how many quarter turns clockwise the panel is turned at
// first. From the doors, the packer draws a trail that guides the player.
//
// The player can swap the second to the fourth panel, and turn the fifth one by a quarter (so its last number
// must be 1 or 3). Exactly one arrangement may lead to the end.
//
// With data-template="2000", the page has five panels. The long one covers the places 1 and 2. It's the
// second in the list, and at first hangs down from the middle of the upper row: the player must swing it up
// to the left. The player can also swap the first, third and fourth panel. The last number of all panels
// is 0.
//
// A panel has two doors on each side, numbered clockwise from the left one at the top. Door 9 is the end of
// the traveller's way, inside the last panel.
struct ComicAssets {
    struct Clip {
        std::string name;  // "1-4-7-3.mp4": page, panel, entrance and exit before the player turns it
        std::vector<std::string> pictures;  // one SVG for each frame
    };
    std::string json;  // the asset "Cartoon.json"
    std::vector<Clip> clips;
};
ComicAssets ReadComics(const std::filesystem::path& folder);
constexpr int comicFramesPerSecond = 10;  // frames per second of the clips

}  // namespace Pack
