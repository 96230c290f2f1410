#pragma once
#include <google/protobuf/repeated_field.h>

#include <cstdint>
#include <set>
#include <string>
#include <vector>

namespace Server {

void FindPlacementsIn(const std::string& folder);

// The exhibits of one search.
struct Exhibits {
    std::vector<int64_t> toFind, decoration;
};
// Chooses exhibits at random; none if the placement file is missing. Those to find are `wanted` ones first,
// and ones in `recent` last. With manyOfAKind, they are many copies of as few exhibits as possible.
Exhibits Draw(const std::string& placementFile, int32_t countToFind, int32_t countInAll, bool manyOfAKind,
              const std::set<int64_t>& wanted, const google::protobuf::RepeatedField<int64_t>& recent);

}  // namespace Server
