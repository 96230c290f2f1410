#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace QuarinGame {

// An amount of a prop or an exhibit.
struct ItemCount {
    int64_t id = 0;
    int32_t count = 0;
    friend bool operator==(const ItemCount&, const ItemCount&) = default;
};
// Combines a column of ids with a column of counts. Ids without a count are left out.
std::vector<ItemCount> PairWithCounts(const std::vector<int64_t>& ids, const std::vector<int32_t>& counts);

// Some tables store lists of numbers as texts. Invalid numbers are read as 0.

// "3,5,8"
std::vector<int64_t> ParseNumbers(const std::string& text);

// "[{count:2,rate:500,value:11},{count:1,rate:20,value:4}]"
struct DropOutJsonData {
    int32_t Count = 0, Rate = 0;
    int64_t Value = 0;  // id of a prop
    friend bool operator==(const DropOutJsonData& a, const DropOutJsonData& b) { return a.Value == b.Value; }
};
namespace CommonHelper {
std::vector<DropOutJsonData> ParseDropOut(const std::string& text);
// The drops that start windows show for a drop row: up to six random props, without those that always drop.
std::vector<int64_t> GetDropOuts(int64_t dropId);
}  // namespace CommonHelper

// "1:700,2:300": how many props are drawn, each with its rate. Value stays 0.
std::vector<DropOutJsonData> ParseDraws(const std::string& text);

// "{type:1,value:10},{type:2,value:5}"
struct RankData {
    int32_t type = 0, value = 0;
    friend bool operator==(const RankData&, const RankData&) = default;
};
namespace PlayerTitleHelper {
std::vector<RankData> GetRandData(const std::string& text);
}

}  // namespace QuarinGame
