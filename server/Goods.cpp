#include "Goods.h"

#include <algorithm>

#include "Refusal.h"
#include "config/tables/SceneTables.h"

namespace Server {

Goods GoodsOfKind(int32_t kind, int32_t count) {
    switch (static_cast<QuarinGame::EUNM_BASE_REWARD>(kind)) {
        using enum QuarinGame::EUNM_BASE_REWARD;
        case E_COIN:
            return {.coin = count};
        case E_CASH:
            return {.cash = count};
        case E_EXP:
            return {.exp = count};
        case E_VIT:
            return {.energy = count};
        default:
            return {};
    }
}

int32_t SaturatingAdd(int32_t balance, int64_t amount) {
    return static_cast<int32_t>(std::min<int64_t>(balance + amount, INT32_MAX));
}

// Refuses the request if the result is too large: a price that stopped at the maximum would be too low.
static int32_t Multiply(int64_t amount, int32_t times) {
    Demand(times >= 0 && amount * times <= INT32_MAX, NotAllowed);
    return static_cast<int32_t>(amount * times);
}

Goods& Goods::operator+=(const Goods& other) {
    coin = SaturatingAdd(coin, other.coin);
    cash = SaturatingAdd(cash, other.cash);
    energy = SaturatingAdd(energy, other.energy);
    exp = SaturatingAdd(exp, other.exp);
    for (auto [prop, count] : other.props) props[prop] = SaturatingAdd(props[prop], count);
    return *this;
}

Goods Goods::operator*(int32_t times) const {
    Goods result{Multiply(coin, times), Multiply(cash, times), Multiply(energy, times), Multiply(exp, times),
                 props};
    for (auto& [prop, count] : result.props) count = Multiply(count, times);
    return result;
}

}  // namespace Server
