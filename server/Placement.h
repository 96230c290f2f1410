#pragma once
#include <google/protobuf/repeated_field.h>

#include <cstdint>
#include <set>
#include <string>
#include <vector>

namespace Server {

void FindPlacementsIn(const std::string& folder);

// The exhibits of one search, each with a place of its own in the scene.
struct Exhibits {
    std::vector<int64_t> toFind, around;
};
// Empty without the file. Many of a kind share as few kinds as they can. Else the wanted ones are sought, and
// what was sought lately isn't sought again as long as there is something new.
Exhibits Draw(const std::string& placementFile, int32_t countToFind, int32_t countInAll, bool manyOfAKind,
              const std::set<int64_t>& wanted, const google::protobuf::RepeatedField<int64_t>& lately);

}  // namespace Server
