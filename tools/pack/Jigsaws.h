#pragma once
#include <filesystem>
#include <map>
#include <string>

namespace Pack {

struct JigsawAssets {
    std::string json;                             // the asset "Jigsaw.json"
    std::map<std::string, std::string> pictures;  // SVGs of whole pictures and of pieces, by asset name
};
// Cuts each picture of a folder into 4 x 4 pieces. A picture is an SVG of 480 x 480 units. Its file name
// starts with the number of the jigsaw: "1-photograph.svg".
JigsawAssets ReadJigsaws(const std::filesystem::path& folder);

}  // namespace Pack
