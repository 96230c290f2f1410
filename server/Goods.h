#pragma once
#include <cstdint>
#include <map>

namespace Server {

// A price or a reward. Props are the items in a player's bag.
struct Goods {
    int32_t coin = 0, cash = 0, energy = 0, exp = 0;  // cash: diamonds, which players buy for real money
    std::map<int64_t, int32_t> props;                 // count by prop id

    Goods& operator+=(const Goods& other);
    Goods operator*(int32_t times) const;  // Throws Refusal if it overflows.
};

Goods GoodsOfKind(int32_t kind, int32_t count);          // kind: a QuarinGame::EUNM_BASE_REWARD
int32_t SaturatingAdd(int32_t balance, int64_t amount);  // The sum, or INT32_MAX if it is greater.

// Appends props to a list in a reply. The field names differ between messages.
template <class Props, class Entries>
void Write(const Props& props, Entries& list) {
    for (auto [prop, count] :
         std::map<int64_t, int32_t>(props.begin(), props.end())) {  // sorted, as protobuf maps aren't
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
