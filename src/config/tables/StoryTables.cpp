#include "config/tables/StoryTables.h"

#include <algorithm>

namespace QuarinGame {

std::vector<ItemCount> ConfTask::Rewards() const {
    auto ids = ParseNumbers(rewardPropIds), counts = ParseNumbers(rewardPropNums);
    if (ids.empty() || counts.empty()) return {};
    if (ids.size() != counts.size())
        DebugUtil::LogError("task ", id, " reward item error,item ids length ", ids.size(),
                            ", item nums length ", counts.size());
    std::vector<ItemCount> rewards;
    for (size_t i = 0; i < std::min(ids.size(), counts.size()); ++i)
        rewards.push_back({ids[i], static_cast<int32_t>(counts[i])});
    return rewards;
}

// Ids without a count of their own use the last one.
static std::vector<ItemCount> Wanted(int64_t task, const char* what, const std::string& idTexts,
                                     const std::string& countTexts) {
    auto ids = ParseNumbers(idTexts), counts = ParseNumbers(countTexts);
    if (ids.empty() || counts.empty()) return {};
    if (ids.size() != counts.size())
        DebugUtil::LogWarning("task: ", task, " error ,complete ", what, " nums error,item id:", ids.size(),
                              " ,item nums :", counts.size());
    std::vector<ItemCount> wanted;
    for (size_t i = 0; i < ids.size(); ++i)
        wanted.push_back({ids[i], static_cast<int32_t>(counts[std::min(i, counts.size() - 1)])});
    return wanted;
}
std::vector<ItemCount> ConfTask::WantedProps() const {
    return Wanted(id, "item", conditionPropIds, conditionPropNums);
}
std::vector<ItemCount> ConfTask::WantedExhibits() const {
    return Wanted(id, "exhibit", conditionExhibits, conditionExhibitsNum);
}

}  // namespace QuarinGame
