#pragma once
#include "config/db/Record.h"

namespace QuarinGame {

// What a player's bag can hold. Ids stay below 9999: from there on they are exhibits.
struct ConfProp : Record<ConfProp> {
    int64_t id, dropout, skillId;
    int32_t value, price, tradeLimit, heapSize, type;
    std::string discriminator, description, instruction, name, icon;
    std::vector<std::string> address;
    TABLE("Prop", id, discriminator, dropout, value, address, price, tradeLimit, heapSize, skillId,
          description, type, instruction, name, icon)
};

struct ConfPropGift : Record<ConfPropGift> {
    int64_t id;
    std::string description, name, icon;
    TABLE("PropGift", id, description, name, icon)
};

struct ConfPropGiftItem0 : Record<ConfPropGiftItem0, int32_t> {
    int64_t propGiftId;
    int32_t count, rate;
    TABLE("PropGiftItem0", count, rate, propGiftId)
};

struct ConfPropGiftItem1 : Record<ConfPropGiftItem1, int32_t> {
    int64_t value, propGiftId;
    int32_t count, rate;
    TABLE("PropGiftItem1", count, rate, value, propGiftId)
};

struct ConfPropGiftItem2 : Record<ConfPropGiftItem2, int32_t> {
    int64_t value, propGiftId;
    int32_t count, rate;
    TABLE("PropGiftItem2", count, rate, value, propGiftId)
};

}  // namespace QuarinGame
