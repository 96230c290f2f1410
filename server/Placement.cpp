#include "Placement.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>

#include "platform/Log.h"
#include "platform/system/Random.h"

namespace Server {

namespace {

std::map<std::string, std::filesystem::path> files;

struct Kind {
    int64_t exhibit;
    size_t places;  // how many places the scene has for it
};

}  // namespace

void FindPlacementsIn(const std::string& folder) {
    if (!std::filesystem::is_directory(folder)) return;
    for (auto& file : std::filesystem::recursive_directory_iterator(folder))
        if (file.is_regular_file())
            // Assets in the content folder have a second extension for their source format.
            for (auto& name : {file.path().filename(), file.path().stem()}) files[name] = file.path();
}

Exhibits Draw(const std::string& placementFile, int32_t countToFind, int32_t countInAll, bool manyOfAKind,
              const std::set<int64_t>& wanted, const google::protobuf::RepeatedField<int64_t>& recent) {
    Exhibits exhibits;
    auto found = files.find(placementFile);
    if (found == files.end()) {
        DebugUtil::LogError("no placement file ", placementFile);
        return exhibits;
    }
    std::vector<Kind> kinds;
    auto scene = nlohmann::json::parse(std::ifstream(found->second));
    for (auto& item : scene.at("items"))
        if (size_t places = item.at("itemPos").size())
            kinds.push_back({item.at("itemID").get<int64_t>(), places});
    for (size_t i = kinds.size(); i > 1; --i)
        std::swap(kinds[i - 1],
                  kinds[static_cast<size_t>(Platform::Random::Integer(0, static_cast<int>(i)))]);

    auto putFirst = [&kinds](auto condition) {
        std::stable_partition(kinds.begin(), kinds.end(),
                              [&](auto& kind) { return condition(kind.exhibit); });
    };
    putFirst(
        [&](int64_t exhibit) { return std::find(recent.begin(), recent.end(), exhibit) == recent.end(); });
    putFirst([&](int64_t exhibit) { return wanted.contains(exhibit); });
    // Those with many places first, so that few kinds are enough.
    if (manyOfAKind)
        std::stable_sort(kinds.begin(), kinds.end(), [](auto& a, auto& b) { return a.places > b.places; });

    // Exhibits to find are never also used as decoration, as both could be placed on the same spot.
    size_t toFind = static_cast<size_t>(std::max(0, countToFind)),
           inAll = static_cast<size_t>(std::max(0, countInAll));
    for (auto& kind : kinds) {
        if (exhibits.toFind.size() < toFind) {
            size_t count = manyOfAKind ? std::min(kind.places, toFind - exhibits.toFind.size()) : 1;
            exhibits.toFind.insert(exhibits.toFind.end(), count, kind.exhibit);
        } else if (exhibits.toFind.size() + exhibits.decoration.size() < inAll) {
            exhibits.decoration.push_back(kind.exhibit);
        }
    }
    return exhibits;
}

}  // namespace Server
