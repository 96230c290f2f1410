#pragma once
#include <google/protobuf/repeated_field.h>

#include <cstdint>
#include <set>
#include <string>
#include <vector>

namespace Server {

// Placement files list the places for exhibits in a scene. Call this before ChooseExhibits.
void RegisterPlacementFiles(const std::string& folder);

// The exhibits of one search.
struct Exhibits {
    std::vector<int64_t> toFind, decoration;
};
// Chooses exhibits at random; none if the placement file is missing. To find, it prefers those
// `wantedByTasks` and avoids those `ofLastSearch`. With repeatsExhibits, they are many copies of as few
// exhibits as possible.
Exhibits ChooseExhibits(const std::string& placementFile, int32_t countToFind, int32_t totalCount,
                        bool repeatsExhibits, const std::set<int64_t>& wantedByTasks,
                        const google::protobuf::RepeatedField<int64_t>& ofLastSearch);

}  // namespace Server
