#include <algorithm>

#include "Handlers.h"
#include "Player.h"
#include "config/tables/PropTables.h"
#include "config/tables/ServiceTables.h"
#include "engine/kernel/ListUtil.h"
#include "platform/system/Random.h"

namespace Server {

namespace {

// The player can spin two wheels of fortune: one costs coins, the other one cash.

constexpr int cellCount = 14;
// Each spin that doesn't win the special prize adds luck. With full luck, the next spin wins it for certain.
constexpr int32_t fullLuck = 100;
constexpr int32_t specialPerMille = 30;    // probability of the special prize without full luck
constexpr int32_t minimumPrizePrice = 10;  // in coins

struct Wheel {
    CostType costType;
    Goods price;
    Lottery& lottery;  // the saved state: the wheel's cells and the player's luck
};

Wheel WheelOf(Player& player, CostType costType) {
    if (costType == COST_COIN)
        return {
            COST_COIN, {.coin = ValueOf(ServiceSetting::WHEEL_COINS)}, *player.state.mutable_coinlottery()};
    return {COST_CASH, {.cash = ValueOf(ServiceSetting::WHEEL_CASH)}, *player.state.mutable_cashlottery()};
}

// Each cell of the wheel gets a random prop, and several pieces of it if it is cheap. The most expensive prop
// becomes the special prize.
void Fill(Wheel& wheel) {
    std::vector<const ConfProp*> props;
    for (auto& row : ConfProp::Array())
        if (row->price >= minimumPrizePrice) props.push_back(&*row);
    if (props.empty()) return;
    EngineCore::ListUtil::Shuffle(props);
    auto& lottery = wheel.lottery;
    lottery.clear_cells();
    // Each filling has a new id: odd for wheels that cost coins, even for those that cost cash.
    int64_t firstId = wheel.costType == COST_COIN ? 1 : 2;
    lottery.set_id(lottery.id() ? lottery.id() + 2 : firstId);
    lottery.set_day(Today());
    lottery.set_isspecialwon(false);
    constexpr int32_t valueOfACell = 200;  // in coins
    int special = 0;                       // index of the cell
    auto propAt = [&](int cell) { return props[static_cast<size_t>(cell) % props.size()]; };
    for (int i = 0; i < cellCount; ++i) {
        auto* cell = lottery.add_cells();
        cell->set_id(i + 1);
        cell->set_propid(propAt(i)->id);
        cell->set_count(std::clamp(valueOfACell / propAt(i)->price, 1, 5));
        cell->set_lucky(Platform::Random::Integer(2, 9));  // the luck that this cell adds
        if (propAt(i)->price > propAt(special)->price) special = i;
    }
    auto* specialCell = lottery.mutable_cells(special);
    specialCell->set_special(true);
    specialCell->set_count(specialCell->count() * 5);
}

// Refills the wheel on a new day and after its special prize was won. No other request refills it, so the
// wheel on the player's screen stays valid until the client requests a new one.
void GetWheel(Player& player, const LottoRequest& request, LottoResponse& reply) {
    auto wheel = WheelOf(player, request.costtype());
    if (IsNewDaySince(wheel.lottery.day()) || wheel.lottery.isspecialwon()) Fill(wheel);
    reply.set_costtype(wheel.costType);
    reply.set_costvalue(wheel.price.coin + wheel.price.cash);  // One of them is 0.
    reply.set_lottoid(wheel.lottery.id());
    *reply.mutable_items() = wheel.lottery.cells();
    reply.set_lucky(wheel.lottery.luck());
}

void Spin(Player& player, const LottoBuyRequest& request, LottoBuyResponse& reply) {
    bool costsCoins = request.lottoid() % 2 == 1;
    auto wheel = WheelOf(player, costsCoins ? COST_COIN : COST_CASH);
    auto& lottery = wheel.lottery;
    Demand(!lottery.cells().empty() && lottery.id() == request.lottoid(), MARKET_OUT_TIME);
    player.Pay(wheel.price);
    bool isSpecial = lottery.luck() >= fullLuck || Platform::Random::Integer(0, 1000) < specialPerMille;
    std::vector<const LottoItemProto*> candidates;
    for (auto& cell : lottery.cells())
        if (cell.special() == isSpecial) candidates.push_back(&cell);
    auto& cell =
        *candidates[static_cast<size_t>(Platform::Random::Integer(0, static_cast<int>(candidates.size())))];
    lottery.set_luck(isSpecial ? 0 : lottery.luck() + cell.lucky());
    if (isSpecial) lottery.set_isspecialwon(true);
    Goods won{.props = {{cell.propid(), cell.count()}}};
    player.Gain(won);
    reply.set_id(cell.id());
    Write(won.props, *reply.mutable_props());
}

const Handlers registration{GetWheel, Spin};

}  // namespace

}  // namespace Server
