#include "game/common/BuyManager.h"

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "events/AudioEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/ShopEvents.h"
#include "net/Replies.h"

namespace QuarinGame {

using namespace Platform;
using EngineCore::EngineCoreEvents::AudioEvents::PlayEffectAudio;

BuyManager::BuyManager() { EngineCore::Replies::Listen<&BuyManager::OnMarkeBuyResponse>(this); }

// Buys a market offer market_count times, and gets prop_count props each time. The player must have `cost`.
// `shop` is the window with the offer: if it closes, the dialog that asks for confirmation closes, too.
void BuyManager::ShopBuy(EngineCore::Hideable& shop, int64_t marketID, int32_t market_count,
                         int32_t prop_count, ShopType type, int32_t cost, CostType costType) {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    Purchase purchase{marketID, market_count, prop_count, type};
    if (costType == CostType::COST_COIN) {
        PlayEffectAudio(GameCustomAudioKey::shop_buycoin, {});
        if (player->Coin() < cost) return PopUpManager::OpenGoToCoinShop();
    } else if (costType == CostType::COST_CASH) {  // diamonds
        PlayEffectAudio(GameCustomAudioKey::shop_buycash, {});
        if (player->Cash() < cost) return PopUpManager::OpenGoToCashShop();
        // Enable_Purchase() is the player's setting to confirm such purchases. It has no effect until the
        // tutorial has unlocked all tabs of the main screen.
        if (GlobalInfo::Enable_Purchase() && GuidNewManager::Instance().GetProgressByIndex(Lesson::AllTabs))
            return PopUpBuyConfirm(shop, purchase);
    }
    Send(purchase);
}

void BuyManager::PopUpBuyConfirm(EngineCore::Hideable& shop, const Purchase& purchase) {
    // The first of the two buttons, "OK", buys. The second one only closes the dialog.
    PopUpManager::OpenPopUp({.isOneBtn = false,
                             .title = "goods_buy",
                             .content = "shop_now_buying",
                             .twoStr = "shop_no",
                             .oneAction = Bind(this, [purchase] { Send(purchase); })},
                            shop);
}

void BuyManager::Send(const Purchase& purchase) {
    // The shop's window needs to know what is being bought when the reply arrives.
    GameEvents::BuyEvent::OnShopReq(purchase.marketID, purchase.market_count,
                                    purchase.market_count * purchase.prop_count, purchase.type);
    auto request = std::make_shared<MarkeBuyRequest>();
    request->set_marketitemid(purchase.marketID);
    request->set_count(purchase.market_count);
    GameEvents::NetWorkEvents::SendMsg(request);
}

void BuyManager::OnMarkeBuyResponse(const std::shared_ptr<const MarkeBuyResponse>& reply) {
    GameEvents::BuyEvent::OnShopRes(reply);
}

}  // namespace QuarinGame
