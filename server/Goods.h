#pragma once
#include <cstdint>
#include <map>

namespace Server {

// What the game gives and takes.
struct Goods {
    int32_t coin = 0, cash = 0, energy = 0, exp = 0;
    std::map<int64_t, int32_t> props;

    Goods& operator+=(const Goods& more);
    Goods operator*(int32_t times) const;  // refuses what no balance can hold
};

Goods Amount(int32_t kind, int32_t count);   // a QuarinGame::EUNM_BASE_REWARD; nothing for any other
int32_t Sum(int32_t balance, int64_t more);  // at most what a balance can hold

// Into a reply. Its lists call the same two things by different names.
template <class Props, class Entries>
void Write(const Props& props, Entries& list) {
    for (auto [prop, count] :
         std::map<int64_t, int32_t>(props.begin(), props.end())) {  // always in that order
        auto* entry = list.Add();
        if constexpr (requires { entry->set_itemid(1); })
            entry->set_itemid(prop);
        else
            entry->set_propid(prop);
        if constexpr (requires { entry->set_num(1); })
            entry->set_num(count);
        else
            entry->set_count(count);
    }
}
template <class Reply>
void WriteAmounts(const Goods& goods, Reply& reply) {
    reply.set_coin(goods.coin);
    reply.set_cash(goods.cash);
    reply.set_vit(goods.energy);
    reply.set_exp(goods.exp);
}

}  // namespace Server
