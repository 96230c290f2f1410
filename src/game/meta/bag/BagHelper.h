#pragma once
#include <cstdint>
#include <string>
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

std::string UseWord(const ConfProp& prop);  // parcels are opened, and food is enjoyed
// The bag's window hears what comes of it.
void Use(const ConfProp& prop, int32_t count);
}  // namespace BagHelper

}  // namespace QuarinGame
