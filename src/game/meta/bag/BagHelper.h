#pragma once
#include <cstdint>
#include <vector>

#include "msg.pb.h"

namespace QuarinGame {

struct ConfProp;

// A stack of identical props, which are the items that a player can own. ConfProp::heapSize limits its size.
struct PropData {
    const ConfProp* prop = nullptr;
    int32_t num = 0;
    bool operator==(const PropData& other) const;  // compares rows by id, since tables can be reloaded
};

// The pages of the bag window. From Energy on, each shows one PropType, and they have the same order.
enum class BagTypeEnum { Total, Recently, Energy, Prop, Pieces, GiftBox, Else, None };

namespace BagHelper {
// Splits the props of a server reply into stacks. Leaves out props that the table doesn't list.
std::vector<PropData> getPropData(const google::protobuf::RepeatedPtrField<PlayerPropMsg>& props);
std::vector<PropData> getPropForPage(BagTypeEnum page, const std::vector<PropData>& stacks);
std::vector<PropData> getPropForType(int32_t propType, std::vector<PropData> stacks);
std::vector<PropData> sortPropForType(std::vector<PropData> stacks);  // gift boxes first
}  // namespace BagHelper

}  // namespace QuarinGame
