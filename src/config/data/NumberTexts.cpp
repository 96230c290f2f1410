#include "config/data/NumberTexts.h"

#include <algorithm>

#include "config/tables/SceneTables.h"
#include "platform/system/Format.h"
#include "platform/system/Random.h"

using namespace Platform;

namespace QuarinGame {

static void ReplaceAll(std::string& text, std::string_view from, std::string_view to) {
    for (size_t i = 0; (i = text.find(from, i)) != text.npos; i += to.size())
        text.replace(i, from.size(), to);
}

static std::vector<std::string> Split(const std::string& text, char separator) {
    std::vector<std::string> parts;
    for (size_t start = 0; start <= text.size();) {
        size_t end = std::min(text.find(separator, start), text.size());
        parts.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return parts;
}

// Returns 0 for numbers beyond 32 bits.
static int32_t ParseInt32(const std::string& text) {
    int64_t number = ParseIntegerOrZero(text);
    return number == static_cast<int32_t>(number) ? static_cast<int32_t>(number) : 0;
}

// Splits "[{type:1,value:10},{type:2,value:5}]" or "1,10|2,5" into groups of numbers, which remain texts.
// Ignores the words before the colons, and skips groups that don't have groupSize numbers.
static std::vector<std::vector<std::string>> ParseGroups(std::string text, size_t groupSize) {
    for (auto* name : {"count:", "rate:", "type:", "value:"}) ReplaceAll(text, name, "");
    ReplaceAll(text, "},{", "|");
    std::erase_if(text, [](char c) { return std::string_view("{}[]").find(c) != std::string_view::npos; });
    std::vector<std::vector<std::string>> groups;
    for (auto& part : Split(text, '|')) {
        auto group = Split(part, ',');
        std::erase(group, "");
        if (group.size() == groupSize) groups.push_back(std::move(group));
    }
    return groups;
}

std::vector<ItemCount> PairWithCounts(const std::vector<int64_t>& ids, const std::vector<int32_t>& counts) {
    std::vector<ItemCount> items;
    for (size_t i = 0; i < std::min(ids.size(), counts.size()); ++i) items.push_back({ids[i], counts[i]});
    return items;
}

std::vector<int64_t> ParseNumbers(const std::string& text) {
    std::vector<int64_t> numbers;
    if (text.find_first_not_of(' ') == text.npos) return numbers;
    for (auto& part : Split(text, ',')) numbers.push_back(ParseIntegerOrZero(part));
    return numbers;
}

std::vector<DropOutJsonData> CommonHelper::ParseDropOut(const std::string& text) {
    std::vector<DropOutJsonData> drops;
    for (auto& group : ParseGroups(text, 3))
        drops.push_back({.Count = ParseInt32(group[0]),
                         .Rate = ParseInt32(group[1]),
                         .Value = ParseIntegerOrZero(group[2])});  // id of the prop
    return drops;
}

// Reads how often the server draws from a list of drops: "1:700,2:300" means once (70 %) or twice (30 %).
std::vector<DropOutJsonData> ParseDraws(const std::string& text) {
    std::vector<DropOutJsonData> draws;
    for (auto& part : Split(text, ',')) {
        auto group = Split(part, ':');
        if (group.size() == 2) draws.push_back({.Count = ParseInt32(group[0]), .Rate = ParseInt32(group[1])});
    }
    return draws;
}

// Returns a random choice of the props that a game can drop, without those that it always drops.
std::vector<int64_t> CommonHelper::GetDropOuts(int64_t dropId) {
    constexpr size_t maxProps = 6;  // The start window of a game has no room for more.
    std::vector<int64_t> props;
    auto* row = ConfDropOut2::Get(dropId);
    if (!row) return props;
    // The column `fixed2` has the props that always drop. The column `merge` has those that can drop.
    auto guaranteed = ParseDropOut(row->fixed2), possible = ParseDropOut(row->merge);
    for (auto& drop : possible) {
        // Drops are equal if they have the same prop.
        bool isGuaranteed = std::find(guaranteed.begin(), guaranteed.end(), drop) != guaranteed.end();
        if (!isGuaranteed && std::find(props.begin(), props.end(), drop.Value) == props.end())
            props.push_back(drop.Value);
    }
    // Shuffles the props, so that the first ones are random. Integer() never returns its upper limit.
    for (size_t i = 0; i < props.size(); ++i)
        std::swap(props[i], props[Random::Integer(static_cast<int>(i), static_cast<int>(props.size()))]);
    if (props.size() > maxProps) props.resize(maxProps);
    return props;
}

// Reads the benefits of a player's title, each with its type and value.
std::vector<RankData> PlayerTitleHelper::GetRandData(const std::string& text) {
    std::vector<RankData> benefits;
    for (auto& group : ParseGroups(text, 2)) benefits.push_back({ParseInt32(group[0]), ParseInt32(group[1])});
    return benefits;
}

}  // namespace QuarinGame
