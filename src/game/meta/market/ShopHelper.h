#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "msg.pb.h"

namespace QuarinGame {

struct ConfProp;

// An offer of the market.
struct ShopItemData {
    int64_t marketID = 0;
    const ConfProp* m_prop = nullptr;  // null if the table doesn't list it
    int32_t m_number = 1;              // props in a lot
    CostType m_costType = COST_CASH;
    int32_t m_oriPrice = 0, m_disPrice = 0;  // for one lot
    bool m_hasDis = false;                   // a discount is running
    int32_t m_disCount = 0;                  // in percent
    std::string m_disIcon;
    int32_t m_limitNumber = -1;  // lots that the player may still buy; negative: no limit
    int32_t m_maxNumber = -1;    // the full limit

    int32_t Price() const { return m_hasDis ? m_disPrice : m_oriPrice; }
    bool IsSingle() const { return m_number == 1 && !m_hasDis; }
    std::string DiscountText() const { return "-" + std::to_string(m_disCount) + "%"; }
};

// The offers of one category. The last two fields are for the black market, which changes its offers on a
// schedule, or earlier for cash.
struct ShopPropData {
    std::vector<ShopItemData> m_itemdata;
    int64_t m_NextReflashTime = 0;  // UTC, in milliseconds since 1970
    int32_t m_reflashCost = 0;
};

namespace ShopHelper {
ShopPropData getShopData(const MarketResponse& reply);
ShopItemData* getShopDataByID(ShopPropData& offers, int64_t marketID);  // null if it isn't listed
void openShop(const std::shared_ptr<const MarketResponse>& reply);
const char* CurrencyIcon(CostType cost);

// Call after the server has confirmed a purchase. Takes the price from the local balance, and requests the
// real one.
void DeductPrice(const ShopItemData& item, int32_t lots);
}  // namespace ShopHelper

}  // namespace QuarinGame
