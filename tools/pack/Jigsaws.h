#pragma once
#include <filesystem>
#include <map>
#include <string>

namespace Pack {

struct CutJigsaws {
    std::string json;                             // the asset "Jigsaw.json"
    std::map<std::string, std::string> pictures;  // whole ones and pieces, by asset name, as SVG
};
// Cuts each picture of a folder into 4 x 4 pieces. A picture is an SVG of 480 x 480 units, of which each cell
// of the board takes 120, and its file begins with the number of its jigsaw: "1-photograph.svg".
CutJigsaws CutAllJigsaws(const std::filesystem::path& folder);

}  // namespace Pack
