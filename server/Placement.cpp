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

// In a search, a scene shows exhibits: some that the player has to find, and others as decoration. The
// scene's placement file lists the places for each exhibit.
std::map<std::string, std::filesystem::path> placementFiles;  // by file name

struct Candidate {
    int64_t exhibit;
    size_t places;  // how many places the scene has for it
};

}  // namespace

void RegisterPlacementFiles(const std::string& folder) {
    if (!std::filesystem::is_directory(folder)) return;
    for (auto& file : std::filesystem::recursive_directory_iterator(folder))
        if (file.is_regular_file())
            // In the source folder content/, room.json is called room.json.json: the last extension is for
            // the packer. So register each file without it, too.
            for (auto& name : {file.path().filename(), file.path().stem()})
                placementFiles[name] = file.path();
}

Exhibits ChooseExhibits(const std::string& placementFile, int32_t countToFind, int32_t totalCount,
                        bool repeatsExhibits, const std::set<int64_t>& wantedByTasks,
                        const google::protobuf::RepeatedField<int64_t>& ofLastSearch) {
    Exhibits exhibits;
    auto found = placementFiles.find(placementFile);
    if (found == placementFiles.end()) {
        DebugUtil::LogError("missing placement file ", placementFile);
        return exhibits;
    }
    std::vector<Candidate> candidates;
    auto scene = nlohmann::json::parse(std::ifstream(found->second));
    for (auto& item : scene.at("items"))
        if (size_t places = item.at("itemPos").size())
            candidates.push_back({item.at("itemID").get<int64_t>(), places});
    for (size_t i = candidates.size(); i > 1; --i) {  // shuffle
        int chosen = Platform::Random::Integer(0, /*below=*/static_cast<int>(i));
        std::swap(candidates[i - 1], candidates[static_cast<size_t>(chosen)]);
    }

    // Sort the candidates, the most important criterion last: each step keeps the earlier order among equals.
    auto putFirst = [&candidates](auto condition) {
        std::stable_partition(candidates.begin(), candidates.end(),
                              [&](auto& candidate) { return condition(candidate.exhibit); });
    };
    putFirst([&](int64_t exhibit) {
        return std::find(ofLastSearch.begin(), ofLastSearch.end(), exhibit) == ofLastSearch.end();
    });
    putFirst([&](int64_t exhibit) { return wantedByTasks.contains(exhibit); });
    if (repeatsExhibits)  // Exhibits with many places come first, so that few different ones are enough.
        std::stable_sort(candidates.begin(), candidates.end(),
                         [](auto& a, auto& b) { return a.places > b.places; });

    // Exhibits to find are never also used as decoration, as both could be placed on the same spot.
    size_t maxToFind = static_cast<size_t>(std::max(0, countToFind)),
           maxTotal = static_cast<size_t>(std::max(0, totalCount));  // including decoration
    for (auto& candidate : candidates) {
        if (exhibits.toFind.size() < maxToFind) {
            size_t count =
                repeatsExhibits ? std::min(candidate.places, maxToFind - exhibits.toFind.size()) : 1;
            exhibits.toFind.insert(exhibits.toFind.end(), count, candidate.exhibit);
        } else if (exhibits.toFind.size() + exhibits.decoration.size() < maxTotal) {
            exhibits.decoration.push_back(candidate.exhibit);
        }
    }
    return exhibits;
}

}  // namespace Server
