#include "pack/Pack.h"

#include <cstdlib>
#include <fstream>
#include <iterator>

namespace Pack {

Context& Shared() {
    static Context context;
    return context;
}

Asset& Bundle::Add(std::string assetName, const char* kind, std::string bytes) {
    auto& asset =
        assets.emplace_back(Asset{std::move(assetName), {.kind = Authored::Kind::Members}, std::move(bytes)});
    asset.details["kind"] = {.kind = Authored::Kind::Text, .text = kind};
    return asset;
}

std::map<int, std::string> ReadDrawings(const std::filesystem::path& folder) {
    std::map<int, std::string> drawings;
    for (auto& entry : std::filesystem::directory_iterator(folder)) {
        std::ifstream file(entry.path(), std::ios::binary);
        drawings[std::atoi(entry.path().filename().c_str())] = {std::istreambuf_iterator<char>(file), {}};
    }
    return drawings;
}

}  // namespace Pack
