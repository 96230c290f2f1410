#include "Drops.h"

#include "config/data/NumberTexts.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "platform/system/Random.h"

namespace Server {

namespace {

std::vector<Drops::Lot> Lots(const std::vector<DropOutJsonData>& drops) {
    std::vector<Drops::Lot> lots;
    for (auto& drop : drops) lots.push_back({drop.Count, drop.Rate, drop.Value});
    return lots;
}

const Drops::Lot* Choose(const std::vector<Drops::Lot>& lots) {
    int64_t all = 0;
    for (auto& lot : lots) all += lot.rate;
    int64_t point = Platform::Random::Integer(0, static_cast<int>(all));
    for (auto& lot : lots)
        if ((point -= lot.rate) < 0) return &lot;
    return nullptr;
}

}  // namespace

Goods Drops::Roll() const {
    Goods goods;
    for (auto& lot : always) goods.props[lot.prop] += lot.count;
    auto* number = Choose(draws);
    for (int i = 0; number && i < number->count; ++i)
        if (auto* lot = Choose(others)) goods.props[lot->prop] += lot->count;
    return goods;
}

Goods Drops::Everything() const {
    Goods goods;
    for (auto* lots : {&always, &others})
        for (auto& lot : *lots) goods.props[lot.prop] += lot.count;
    return goods;
}

Drops DropsOf(int64_t dropRow) {
    auto* row = ConfDropOut2::Get(dropRow);
    return row ? Drops{Lots(CommonHelper::ParseDropOut(row->fixed2)),
                       Lots(CommonHelper::ParseDropOut(row->merge)), Lots(ParseDraws(row->numRate))}
               : Drops();
}

Drops ContentOf(int64_t giftBox) {
    Drops drops;
    for (auto* row : ConfPropGiftItem0::Array())
        if (row->propGiftId == giftBox) drops.draws.push_back({row->count, row->rate, 0});
    for (auto* row : ConfPropGiftItem1::Array())
        if (row->propGiftId == giftBox) drops.others.push_back({row->count, row->rate, row->value});
    for (auto* row : ConfPropGiftItem2::Array())
        if (row->propGiftId == giftBox) drops.always.push_back({row->count, row->rate, row->value});
    return drops;
}

}  // namespace Server
