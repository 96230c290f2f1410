#include "game/meta/bag/BagHelper.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "config/tables/PropTables.h"

bool QuarinGame::PropData::operator==(const PropData& other) const {
    return prop->id == other.prop->id && num == other.num;
}

namespace QuarinGame::BagHelper {

std::vector<PropData> getPropData(const google::protobuf::RepeatedPtrField<PlayerPropMsg>& props) {
    // When there are this many stacks, the rest of each prop goes into a single one of any size. Otherwise a
    // huge count would take up too much memory.
    constexpr size_t maxStacks = 5000;
    std::vector<PropData> stacks;
    for (auto& entry : props) {
        auto* prop = ConfProp::Get(entry.propid());
        if (!prop) continue;
        int32_t remaining = entry.count();
        if (prop->heapSize > 0)  // the largest stack of this prop; 0: any size
            for (; remaining > prop->heapSize && stacks.size() < maxStacks; remaining -= prop->heapSize)
                stacks.push_back({prop, prop->heapSize});
        stacks.push_back({prop, remaining});
    }
    return stacks;
}

// Whether stack a comes before b.
static bool SortPropData(const PropData& a, const PropData& b) {
    // These types come first, in this order. All others follow as one group.
    constexpr std::array order{GiftBoxProp, EnergyProp, FunctionProp, PiecesProp};
    auto sortKey = [&](const PropData& stack) {
        auto group = std::find(order.begin(), order.end(), stack.prop->type);
        return std::tuple(group, stack.prop->id);
    };
    return sortKey(a) < sortKey(b);
}
std::vector<PropData> sortPropForType(std::vector<PropData> stacks) {
    std::stable_sort(stacks.begin(), stacks.end(), SortPropData);
    return stacks;
}
std::vector<PropData> getPropForType(int32_t propType, std::vector<PropData> stacks) {
    std::erase_if(stacks, [propType](auto& stack) { return stack.prop->type != propType; });
    return stacks;
}

// For the page Recently, `stacks` only contains recent props, so this page shows all of them.
std::vector<PropData> getPropForPage(BagTypeEnum page, const std::vector<PropData>& stacks) {
    if (page == BagTypeEnum::Total || page == BagTypeEnum::Recently) return sortPropForType(stacks);
    // The remaining pages have the order of PropType, which begins with EnergyProp = 0.
    return getPropForType(static_cast<int32_t>(page) - static_cast<int32_t>(BagTypeEnum::Energy), stacks);
}

}  // namespace QuarinGame::BagHelper
