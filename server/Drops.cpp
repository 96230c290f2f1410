#include "Drops.h"

#include "config/data/NumberTexts.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "platform/system/Random.h"

namespace Server {

namespace {

std::vector<DropTable::Entry> Entries(const std::vector<DropOutJsonData>& drops) {
    std::vector<DropTable::Entry> entries;
    for (auto& drop : drops) entries.push_back({drop.Count, drop.Rate, /*prop=*/drop.Value});
    return entries;
}

// A random choice, weighted by rate. Null if there are no entries.
const DropTable::Entry* Choose(const std::vector<DropTable::Entry>& entries) {
    int64_t total = 0;
    for (auto& entry : entries) total += entry.rate;
    int64_t point = Platform::Random::Integer(0, static_cast<int>(total));  // less than total
    for (auto& entry : entries)
        if ((point -= entry.rate) < 0) return &entry;
    return nullptr;
}

}  // namespace

Goods DropTable::Roll() const {
    Goods goods;
    for (auto& entry : fixed) goods.props[entry.prop] += entry.count;
    // The number of draws is random, too: it is the `count` of an entry in drawCounts.
    int32_t draws = 0;
    if (auto* entry = Choose(drawCounts)) draws = entry->count;
    for (int i = 0; i < draws; ++i)
        if (auto* entry = Choose(drawable)) goods.props[entry->prop] += entry->count;
    return goods;
}

// For a preview of what can drop.
Goods DropTable::AllPossible() const {
    Goods goods;
    for (auto* entries : {&fixed, &drawable})
        for (auto& entry : *entries) goods.props[entry.prop] += entry.count;
    return goods;
}

// In a row, `fixed2` has the props that always drop, `merge` the props to draw from, and `numRate` the
// possible numbers of draws with their rates, in a shorter format.
DropTable DropTableOf(int64_t dropRow) {
    auto* row = ConfDropOut2::Get(dropRow);
    return row ? DropTable{Entries(CommonHelper::ParseDropOut(row->fixed2)),
                           Entries(CommonHelper::ParseDropOut(row->merge)), Entries(ParseDraws(row->numRate))}
               : DropTable();
}

// A gift box has three tables: Item0 has the numbers of draws, Item1 the props to draw from, and Item2 those
// that it always contains.
DropTable ContentOf(int64_t giftBox) {
    DropTable drops;
    for (auto* row : ConfPropGiftItem0::Array())
        if (row->propGiftId == giftBox) drops.drawCounts.push_back({row->count, row->rate, /*prop=*/0});
    for (auto* row : ConfPropGiftItem1::Array())
        if (row->propGiftId == giftBox) drops.drawable.push_back({row->count, row->rate, row->value});
    for (auto* row : ConfPropGiftItem2::Array())
        if (row->propGiftId == giftBox) drops.fixed.push_back({row->count, row->rate, row->value});
    return drops;
}

}  // namespace Server
