#include "Tables.h"

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "platform/system/Random.h"

namespace Server {

void OpenTables(const std::string& file) {
    if (!std::filesystem::exists(file)) throw std::runtime_error("no tables: \"" + file + "\"");
    SQLiteHelper::Initialize(file);
}

int64_t FriendGiftProp() {
    constexpr int32_t energyProp = 0;
    for (auto& row : ConfProp::Array())
        if (row->type == energyProp && row->skillId > 0) return row->id;
    return 0;
}

int32_t ServiceSetting(int64_t row) {
    auto found = ConfServiceConfig::Get(row);
    return found ? std::atoi(found->fieldValue.c_str()) : 0;
}

const Confetl* LevelRow(int32_t level) {
    for (auto& row : Confetl::Array())
        if (row->level == level) return row;
    return nullptr;
}

std::vector<int64_t> Numbers(const std::string& text) {
    std::vector<int64_t> numbers;
    for (size_t start = 0; start < text.size();) {
        numbers.push_back(std::atoll(text.c_str() + start));
        start = text.find(',', start);
        if (start != text.npos) ++start;
    }
    return numbers;
}

namespace {

struct Drop {
    int32_t count;
    int64_t rate, prop;
};

// "[{count:2,rate:500,value:10001},...]"
std::vector<Drop> Drops(const std::string& text) {
    std::vector<Drop> drops;
    for (size_t start = text.find('{'); start != text.npos; start = text.find('{', start + 1)) {
        int64_t numbers[3] = {};
        size_t place = start;
        for (auto& number : numbers) {
            place = text.find_first_of("-0123456789}", place);
            if (place == text.npos || text[place] == '}') break;
            char* end;
            number = std::strtoll(text.c_str() + place, &end, 10);
            place = static_cast<size_t>(end - text.c_str());
        }
        drops.push_back({static_cast<int32_t>(numbers[0]), numbers[1], numbers[2]});
    }
    return drops;
}

template <class Falls>
Goods Take(int64_t dropRow, Falls falls) {
    Goods goods;
    auto row = ConfDropOut2::Get(dropRow);
    if (!row) return goods;
    for (auto& drop : Drops(row->fixed2)) goods.props[drop.prop] += drop.count;
    for (auto& drop : Drops(row->merge))
        if (!goods.props.contains(drop.prop) && falls(drop.rate)) goods.props[drop.prop] += drop.count;
    return goods;
}

}  // namespace

Goods Roll(int64_t dropRow) {
    return Take(dropRow, [](int64_t rate) { return Platform::Random::Integer(0, 1000) < rate; });
}

Goods EverythingIn(int64_t dropRow) {
    return Take(dropRow, [](int64_t) { return true; });
}

}  // namespace Server
