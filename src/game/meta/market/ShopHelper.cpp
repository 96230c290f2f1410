#include "game/meta/market/ShopHelper.h"

#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "config/tables/PropTables.h"
#include "events/UIEvent.h"
#include "net/ServerClock.h"
#include "platform/Log.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame::ShopHelper {

using namespace Platform;

// An offer as the windows use it. It is sold in lots, each of which has m_number identical props. Its
// discount is left out unless it applies now.
static ShopItemData MakeItemData(const MarketItemMsg& offer) {
    ShopItemData item{.marketID = offer.id(),
                      .m_prop = ConfProp::Get(offer.sellid()),
                      .m_number = offer.sellcount(),
                      .m_costType = offer.costtype(),
                      .m_oriPrice = offer.cost(),
                      .m_limitNumber = offer.buylimit(),  // lots that the player may still buy
                      .m_maxNumber = offer.maxlimit()};   // the limit before any purchase
    if (!item.m_prop) DebugUtil::LogError("item id is not exist:", offer.sellid());
    auto& discount = offer.discountinfo();
    int64_t now = EngineCore::ServerClock::UniversalMillis();
    bool hasDiscount = discount.discount() != 0;
    if (hasDiscount && discount.discountstart() <= now && now <= discount.discountend()) {
        item.m_hasDis = true;
        item.m_disPrice = discount.discountcost();
        item.m_disCount = discount.discount();  // percent off
        item.m_disIcon = discount.discounticon();
    }
    return item;
}

ShopPropData getShopData(const MarketResponse& reply) {
    ShopPropData offers;
    if (reply.category() == BLACK) {
        offers.m_NextReflashTime = reply.marketblack().nextupdatetime();
        offers.m_reflashCost = reply.marketblack().freshcost();
    }
    for (auto& offer : reply.marketitems()) offers.m_itemdata.push_back(MakeItemData(offer));
    return offers;
}

ShopItemData* getShopDataByID(ShopPropData& offers, int64_t marketID) {
    auto found = std::find_if(offers.m_itemdata.begin(), offers.m_itemdata.end(),
                              [marketID](const ShopItemData& item) { return item.marketID == marketID; });
    return found == offers.m_itemdata.end() ? nullptr : &*found;
}

void openShop(const std::shared_ptr<const MarketResponse>& reply) {
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
        {.UIName = UIDefine::UI_SHOP, .Param = std::make_shared<const ShopPropData>(getShopData(*reply))});
}

const char* CurrencyIcon(CostType cost) {
    return cost == COST_COIN ? GameConst::COIN_ICON : GameConst::CASH_ICON;
}

void DeductPrice(const ShopItemData& item, int32_t lots) {  // after a purchase, from the shown balance
    auto player = GlobalInfo::MY_PLAYER_INFO();
    if (!player) return;
    if (item.m_costType == COST_COIN)
        player->ChangeCoin(-lots * item.Price());
    else
        player->ChangeCash(-lots * item.Price());
}

}  // namespace QuarinGame::ShopHelper
