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

// Exhibits are the objects that can be hidden in a scene. A placement file lists the places for each of them.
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
            // In the game's own folder, room.json is called room.json.json. So register each file without
            // its last extension, too.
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
    for (size_t i = candidates.size(); i > 1; --i)  // shuffle
        std::swap(candidates[i - 1],
                  candidates[static_cast<size_t>(Platform::Random::Integer(0, static_cast<int>(i)))]);

    // Moves the exhibits that meet a condition to the front. So the last call has the highest priority.
    auto putFirst = [&candidates](auto condition) {
        std::stable_partition(candidates.begin(), candidates.end(),
                              [&](auto& candidate) { return condition(candidate.exhibit); });
    };
    putFirst([&](int64_t exhibit) {
        return std::find(ofLastSearch.begin(), ofLastSearch.end(), exhibit) == ofLastSearch.end();
    });
    putFirst([&](int64_t exhibit) { return wantedByTasks.contains(exhibit); });
    // Exhibits with many places first, so that few different ones are enough.
    if (repeatsExhibits)
        std::stable_sort(candidates.begin(), candidates.end(),
                         [](auto& a, auto& b) { return a.places > b.places; });

    // Exhibits to find are never also used as decoration, as both could be placed on the same spot.
    size_t maxToFind = static_cast<size_t>(std::max(0, countToFind)),
           maxTotal = static_cast<size_t>(std::max(0, totalCount));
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
