#pragma once
#include <cstdint>
#include <vector>

#include "msg.pb.h"

namespace QuarinGame {

struct ConfProp;

// As many of one prop as lie together in the bag.
struct PropData {
    const ConfProp* prop = nullptr;
    int32_t num = 0;
    bool operator==(const PropData& other) const;  // whichever reading of the table its row comes from
};

// The bag's pages.
enum class BagTypeEnum { Total, Recently, Energy, Prop, Pieces, GiftBox, Else, None };

namespace BagHelper {
// Without props that this version of the game doesn't know.
std::vector<PropData> getPropData(const google::protobuf::RepeatedPtrField<PlayerPropMsg>& props);
std::vector<PropData> getPropForPage(BagTypeEnum page, const std::vector<PropData>& stacks);
std::vector<PropData> getPropForType(int32_t type, std::vector<PropData> stacks);
std::vector<PropData> sortPropForType(std::vector<PropData> stacks);  // parcels first
}  // namespace BagHelper

}  // namespace QuarinGame
