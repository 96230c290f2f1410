#include <algorithm>

#include "Answers.h"
#include "Tables.h"
#include "platform/system/Random.h"

namespace Server {

namespace {

constexpr int cells = 14;
constexpr int32_t fullLuck = 100;           // now the special prize is due
constexpr int32_t chanceOfTheSpecial = 30;  // in a thousand

struct Wheel {
    CostType costType;
    Goods price;
    Lottery& lottery;
};

Wheel WheelOf(Player& player, CostType costType) {
    if (costType == COST_COIN) return {COST_COIN, {.coin = 500}, *player.state.mutable_coinlottery()};
    return {COST_CASH, {.cash = 20}, *player.state.mutable_cashlottery()};
}

// The cheap props come in numbers, and the dearest of the wheel is the special one.
void Fill(Wheel& wheel) {
    std::vector<const ConfProp*> props;
    for (auto& row : ConfProp::Array())
        if (row->price > 0) props.push_back(&*row);
    if (props.empty()) return;
    wheel.lottery.clear_cells();
    wheel.lottery.set_id(wheel.lottery.id() + 2 - (wheel.lottery.id() == 0 && wheel.costType == COST_COIN));
    const ConfProp* dearest = nullptr;
    int special = 0;
    for (int i = 0; i < cells; ++i) {
        auto* prop = props[static_cast<size_t>(Platform::Random::Integer(0, static_cast<int>(props.size())))];
        auto* cell = wheel.lottery.add_cells();
        cell->set_id(i + 1);
        cell->set_propid(prop->id);
        cell->set_count(std::clamp(200 / prop->price, 1, 5));
        cell->set_lucky(Platform::Random::Integer(2, 9));
        if (!dearest || prop->price > dearest->price) dearest = prop, special = i;
    }
    auto* best = wheel.lottery.mutable_cells(special);
    best->set_special(true);
    best->set_count(best->count() * 5);
}

void Tell(Player& player, const LottoRequest& request, LottoResponse& reply) {
    auto wheel = WheelOf(player, request.costtype());
    if (wheel.lottery.cells().empty()) Fill(wheel);
    reply.set_costtype(wheel.costType);
    reply.set_costvalue(wheel.price.coin + wheel.price.cash);
    reply.set_lottoid(wheel.lottery.id());
    *reply.mutable_items() = wheel.lottery.cells();
    reply.set_lucky(wheel.lottery.luck());
}

void Spin(Player& player, const LottoBuyRequest& request, LottoBuyResponse& reply) {
    auto wheel = WheelOf(player, request.lottoid() % 2 ? COST_COIN : COST_CASH);
    auto& lottery = wheel.lottery;
    Demand(!lottery.cells().empty() && lottery.id() == request.lottoid(), Code::OfferEnded);
    player.Pay(wheel.price);
    bool isSpecial = lottery.luck() >= fullLuck || Platform::Random::Integer(0, 1000) < chanceOfTheSpecial;
    std::vector<const LottoItemProto*> drawn;
    for (auto& cell : lottery.cells())
        if (cell.special() == isSpecial) drawn.push_back(&cell);
    auto& cell = *drawn[static_cast<size_t>(Platform::Random::Integer(0, static_cast<int>(drawn.size())))];
    lottery.set_luck(isSpecial ? 0 : lottery.luck() + cell.lucky());
    player.Gain({.props = {{cell.propid(), cell.count()}}});
    reply.set_id(cell.id());
    reply.add_props()->set_propid(cell.propid());
    reply.mutable_props(0)->set_count(cell.count());
}

const Answers lotteries{Tell, Spin};

}  // namespace

}  // namespace Server
