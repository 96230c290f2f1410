#pragma once
#include <algorithm>

#include "config/db/Record.h"

namespace QuarinGame {

// Values of ConfProp::type: food, tools for searches, parts for officers, boxes with content, and others. An
// ExperienceProp turns into experience when the player gets it.
enum PropType : int32_t { EnergyProp, FunctionProp, PiecesProp, GiftBoxProp, NormalProp, ExperienceProp = 7 };

// Props that can be in a player's bag. Ids from 9999 on are exhibits, the items of search scenes. The
// discriminator "coin" marks the coins that the coin shop sells. heapSize: the largest stack; 0: any. value:
// the experience that an ExperienceProp gives. Not used: dropout, instruction.
struct ConfProp : Record<ConfProp> {
    int64_t id, dropout, skillId;
    int32_t value, price, tradeLimit, heapSize, type;
    std::string discriminator, description, instruction, name, icon;
    std::vector<std::string> address;  // where the player can get it

    enum Limit : int32_t { noUse = 1, noSale = 2 };  // tradeLimit is a sum of these

    // In coins: what a shop pays the player for one, and what it charges.
    int32_t SellPrice() const { return price; }
    int32_t BuyPrice() const { return std::max(1, price) * 4; }
    TABLE(conf_Prop, id, discriminator, dropout, value, address, price, tradeLimit, heapSize, skillId,
          description, type, instruction, name, icon)
};

// Boxes with props. The three tables below have the content of the boxes. There, several rows can have the
// same key (the first column), so use Array() and not Get().
struct ConfPropGift : Record<ConfPropGift> {
    int64_t id;
    std::string description, name, icon;
    TABLE(conf_PropGift, id, description, name, icon)
};

// How many props are drawn at random: `count`, with the chance `rate`.
struct ConfPropGiftItem0 : Record<ConfPropGiftItem0, int32_t> {
    int64_t propGiftId;
    int32_t count, rate;
    TABLE(conf_PropGiftItem0, count, rate, propGiftId)
};

// The props that can be drawn. value is the id of the prop.
struct ConfPropGiftItem1 : Record<ConfPropGiftItem1, int32_t> {
    int64_t value, propGiftId;
    int32_t count, rate;
    TABLE(conf_PropGiftItem1, count, rate, value, propGiftId)
};

// The props that the box always contains.
struct ConfPropGiftItem2 : Record<ConfPropGiftItem2, int32_t> {
    int64_t value, propGiftId;
    int32_t count, rate;
    TABLE(conf_PropGiftItem2, count, rate, value, propGiftId)
};

}  // namespace QuarinGame
