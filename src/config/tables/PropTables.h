#pragma once
#include <algorithm>

#include "config/db/Record.h"

namespace QuarinGame {

// Values of ConfProp::type.
enum PropType : int32_t {
    EnergyProp,    // food
    FunctionProp,  // tools for searches
    PiecesProp,    // needed to employ and promote officers, or to play jigsaws
    GiftBoxProp,   // contains other props: see ConfPropGift
    NormalProp,
    ExperienceProp = 7  // turns into experience when the player gets it
};

// Props: the things that players can have in their bags. Their ids are below 9999. Higher ids belong to
// exhibits (Confexhibit), the items that players find in searches. Not used: dropout, instruction.
struct ConfProp : Record<ConfProp> {
    int64_t id, dropout;
    int64_t skillId;  // the ConfSkill that the prop triggers when it is used; 0: none
    int32_t value;    // the experience that an ExperienceProp gives
    int32_t price, tradeLimit;
    int32_t heapSize;  // the largest stack in the bag; 0: any
    int32_t type;
    std::string discriminator;  // "coin" for the prop that stands for coins in the shop, else empty
    std::string description, instruction, name, icon;
    std::vector<std::string> address;  // where the player can get it

    enum Limit : int32_t { noUse = 1, noSale = 2 };  // tradeLimit is a sum of these

    // In coins: what a shop pays the player for one, and what it charges.
    int32_t SellPrice() const { return price; }
    int32_t BuyPrice() const { return std::max(1, price) * 4; }
    TABLE(conf_Prop, id, discriminator, dropout, value, address, price, tradeLimit, heapSize, skillId,
          description, type, instruction, name, icon)
};

// Gift boxes. Each is also a ConfProp with the same id. The next three tables have the content of the boxes:
// propGiftId is the id of the box. Read them with Array() and not with Get(), since their keys aren't unique.
struct ConfPropGift : Record<ConfPropGift> {
    int64_t id;
    std::string description, name, icon;
    TABLE(conf_PropGift, id, description, name, icon)
};

// How many times a box draws from ConfPropGiftItem1. Each row has a possible number, `count`, and its chance
// in thousandths, `rate`.
struct ConfPropGiftItem0 : Record<ConfPropGiftItem0, int32_t> {
    int64_t propGiftId;
    int32_t count, rate;
    TABLE(conf_PropGiftItem0, count, rate, propGiftId)
};

// The props that can be drawn. A draw gives `count` props with the id `value`, with the chance `rate` in
// thousandths.
struct ConfPropGiftItem1 : Record<ConfPropGiftItem1, int32_t> {
    int64_t value, propGiftId;
    int32_t count, rate;
    TABLE(conf_PropGiftItem1, count, rate, value, propGiftId)
};

// The props that the box always contains: `count` props with the id `value`. Not used: rate.
struct ConfPropGiftItem2 : Record<ConfPropGiftItem2, int32_t> {
    int64_t value, propGiftId;
    int32_t count, rate;
    TABLE(conf_PropGiftItem2, count, rate, value, propGiftId)
};

}  // namespace QuarinGame
