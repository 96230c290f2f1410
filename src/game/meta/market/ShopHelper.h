#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "msg.pb.h"

namespace QuarinGame {

struct ConfProp;

// An offer of the market, as its windows show it.
struct ShopItemData {
    int64_t marketID = 0;
    const ConfProp* m_prop = nullptr;  // none: the game doesn't know it
    int32_t m_number = 1;              // props in a lot
    CostType m_costType = COST_CASH;
    int32_t m_oriPrice = 0, m_disPrice = 0;  // of a lot
    bool m_hasDis = false;                   // it costs less now
    int32_t m_disCount = 0;                  // per cent
    std::string m_disIcon;
    int32_t m_limitNumber = -1;  // lots that the player may still buy; below 0: any number
    int32_t m_maxNumber = -1;    // ... in all

    int32_t Price() const { return m_hasDis ? m_disPrice : m_oriPrice; }
    bool IsSingle() const { return m_number == 1 && !m_hasDis; }
    std::string DiscountText() const { return "-" + std::to_string(m_disCount) + "%"; }
};

// What lies on one of its shelves. The black market's is changed now and then, or at once for cash.
struct ShopPropData {
    std::vector<ShopItemData> m_itemdata;
    int64_t m_NextReflashTime = 0;  // milliseconds
    int32_t m_reflashCost = 0;
};

namespace ShopHelper {
ShopPropData getShopData(const MarketResponse& reply);
ShopItemData* getShopDataByID(ShopPropData& shelf, int64_t marketID);  // none when it isn't there
void openShop(const std::shared_ptr<const MarketResponse>& reply);
const char* IconOf(CostType cost);

// Once the server has agreed: takes the money. Both sides then count anew.
void Settle(const ShopItemData& item, int32_t lots);
}  // namespace ShopHelper

}  // namespace QuarinGame
