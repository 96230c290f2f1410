#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "msg.pb.h"

namespace QuarinGame {

struct ConfProp;

// An offer of a shop. The player buys it in lots, each of which has m_number identical props.
struct ShopItemData {
    int64_t marketID = 0;              // id of the offer
    const ConfProp* m_prop = nullptr;  // what is sold; null if the client doesn't know this prop
    int32_t m_number = 1;              // props in a lot
    CostType m_costType = COST_CASH;
    int32_t m_oriPrice = 0, m_disPrice = 0;  // price of one lot, normally and with the discount
    bool m_hasDis = false;                   // the discount applies now
    int32_t m_disCount = 0;                  // discount in percent
    std::string m_disIcon;
    int32_t m_limitNumber = -1;  // lots that the player may still buy; negative: no limit
    int32_t m_maxNumber = -1;    // the limit before any purchase

    int32_t Price() const { return m_hasDis ? m_disPrice : m_oriPrice; }
    bool IsSingleAtFullPrice() const { return m_number == 1 && !m_hasDis; }
    std::string DiscountText() const { return "-" + std::to_string(m_disCount) + "%"; }
};

// The offers of one shop. The market window has two such lists: the permanent offers, and the black market,
// whose offers change on a schedule, or earlier if the player pays. "Reflash" in names means refresh.
struct ShopPropData {
    std::vector<ShopItemData> m_itemdata;
    int64_t m_NextReflashTime = 0;  // of the black market: next change, UTC, in milliseconds since 1970
    int32_t m_reflashCost = 0;      // of the black market: price of an earlier change, in cash
};

namespace ShopHelper {
// Converts the offers of a reply. Leaves out discounts that don't apply now.
ShopPropData getShopData(const MarketResponse& reply);
ShopItemData* getShopDataByID(ShopPropData& offers, int64_t marketID);  // null if there is no such offer
const char* CurrencyIcon(CostType cost);                                // name of the sprite
// Opens the market window with the permanent offers, which must be in the reply.
void openShop(const std::shared_ptr<const MarketResponse>& reply);

// Call after the server has confirmed a purchase. Deducts the price from the balance that the client shows.
// PlayerInfoManager requests the real balance.
void DeductPrice(const ShopItemData& item, int32_t lots);
}  // namespace ShopHelper

}  // namespace QuarinGame
