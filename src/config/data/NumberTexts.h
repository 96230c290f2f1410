#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace QuarinGame {

// So many of a prop, or of a thing that lies about.
struct ItemCount {
    int64_t id = 0;
    int32_t count = 0;
    friend bool operator==(const ItemCount&, const ItemCount&) = default;
};
// What two columns say together. Whatever has no count of its own is left out.
std::vector<ItemCount> Counted(const std::vector<int64_t>& ids, const std::vector<int32_t>& counts);

// Lists of numbers that some tables keep as texts. They are read leniently: what is no number is 0.

// "3,5,8"
std::vector<int64_t> ParseNumbers(const std::string& text);

// "[{count:2,rate:500,value:11},{count:1,rate:20,value:4}]"
struct DropOutJsonData {
    int32_t Count = 0, Rate = 0;
    int64_t Value = 0;  // a prop
    friend bool operator==(const DropOutJsonData& a, const DropOutJsonData& b) { return a.Value == b.Value; }
};
namespace CommonHelper {
std::vector<DropOutJsonData> ParseDropOut(const std::string& text);
// What the start windows show of a drop row: up to six props by chance, without those that always drop.
std::vector<int64_t> GetDropOuts(int64_t dropId);
}  // namespace CommonHelper

// "1:700,2:300": how many of them are drawn, and how often. Value stays 0.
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
