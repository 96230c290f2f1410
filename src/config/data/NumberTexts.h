#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace QuarinGame {

// An item (a prop or an exhibit), and how many of it there are.
struct ItemCount {
    int64_t id = 0;
    int32_t count = 0;
    friend bool operator==(const ItemCount&, const ItemCount&) = default;
};
// Combines a column of ids with a column of counts. If one is longer, the rest of it is ignored.
std::vector<ItemCount> PairWithCounts(const std::vector<int64_t>& ids, const std::vector<int32_t>& counts);

// Some tables store lists of numbers as texts. Invalid numbers in them are read as 0.

// Reads "3,5,8".
std::vector<int64_t> ParseNumbers(const std::string& text);

// One of the props that a game, such as a search for hidden objects, can drop as a reward.
struct DropOutJsonData {
    int32_t Count = 0;  // how many of the prop drop at once
    int32_t Rate = 0;   // the chance, relative to the other drops of the list
    int64_t Value = 0;  // id of the prop
    // Compares only the props.
    friend bool operator==(const DropOutJsonData& a, const DropOutJsonData& b) { return a.Value == b.Value; }
};
namespace CommonHelper {
// Reads "[{count:2,rate:500,value:11},{count:1,rate:20,value:4}]".
std::vector<DropOutJsonData> ParseDropOut(const std::string& text);
// For the start window of a game: returns up to six props that it can drop, chosen at random. The row dropId
// of conf_DropOut2 has these in one list, and in another those that always drop, which are left out.
std::vector<int64_t> GetDropOuts(int64_t dropId);
}  // namespace CommonHelper

// Reads how often the server draws from a list of drops: "1:700,2:300" means once with a chance of 70 %, or
// twice with 30 %. Here, Count is the number of draws, Rate its chance, and Value is always 0.
std::vector<DropOutJsonData> ParseDraws(const std::string& text);

// A benefit of a player's title, such as 10 % more experience.
struct RankData {
    int32_t type = 0, value = 0;  // type: a ConfTitle::Benefit
    friend bool operator==(const RankData&, const RankData&) = default;
};
namespace PlayerTitleHelper {
// Reads "{type:1,value:10},{type:2,value:5}".
std::vector<RankData> GetRandData(const std::string& text);
}  // namespace PlayerTitleHelper

}  // namespace QuarinGame
