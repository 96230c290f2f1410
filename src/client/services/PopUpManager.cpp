#include "client/services/PopUpManager.h"

#include <algorithm>

#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/PropTables.h"
#include "events/UIEvent.h"
#include "platform/system/Services.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore::EngineCoreEvents;
using EngineCore::OpenUIParams;

static void Ask(const std::shared_ptr<const PopUpData>& question) {
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_POPUP, .Param = question});
}
void PopUpManager::OpenPopUp(const PopUpData& data) { Ask(std::make_shared<const PopUpData>(data)); }
void PopUpManager::OpenPopUp(const PopUpData& data, EngineCore::UntilHidden& asker) {
    auto question = std::make_shared<PopUpData>(data);
    asker.AtHide([question] { question->isOutdated = true; });
    Ask(question);
}
void PopUpManager::OpenNormalOnePop(const std::string& content, const std::string& param) {
    OpenPopUp({.content = content, .content_param0 = param});
}

static SafeAction<> Opens(const char* window, const Platform::Value& param = {}) {
    return Platform::Bind(nullptr,
                          [=] { UIEvent::ShowUIEventWithParam({.UIName = window, .Param = param}); });
}

// Nobody is led to a store where he can buy nothing.
static bool SellsCash() {
    auto offers = Platform::StoreService::Get().Offers();
    return std::any_of(offers.begin(), offers.end(), [](auto& offer) { return offer.isAvailable; });
}
static void TellWhoPaysInCash() {
    PopUpManager::OpenPopUp({.title = "UI_PLAYERINFO_CASH_NOT_ENOUTH", .content = "shop_no_store_tips"});
}

void PopUpManager::OpenCashBuyErrorPop(const std::string& content) {
    if (!SellsCash()) return TellWhoPaysInCash();
    OpenPopUp({.isOneBtn = false,
               .content = content,
               .OneButtonText = "shop_no",
               .twoStr = "shop_go",
               .twoAction = Opens(UIDefine::UI_IAPCASH)});
}
static bool HasMeal() {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    return player && std::any_of(player->Bag_infos().begin(), player->Bag_infos().end(), [](auto& entry) {
               auto* prop = ConfProp::Get(entry.first);
               return prop && prop->type == EnergyProp && entry.second.count > 0;
           });
}
// The shop lies over the search that he was about to begin, and he eats there what he has already.
void PopUpManager::OpenGoToVitShop() {
    bool hasMeal = HasMeal();
    OpenPopUp({.title = "UI_ENTER_GAME_NO_ENERGY",
               .content = hasMeal ? "energy.in_bag" : "UI_ENERGY_buy",
               .OneButtonText = hasMeal ? "energy.eat" : "shop_go",
               .oneAction = Opens(UIDefine::UI_SHOPENERGY, true),  // ready to buy at once
               .isClose = true});
}
void PopUpManager::OpenGoToCashShop() {
    if (!SellsCash()) return TellWhoPaysInCash();
    OpenPopUp({.title = "UI_PLAYERINFO_CASH_NOT_ENOUTH",
               .content = "shop_no_note_tips",
               .OneButtonText = "shop_go",
               .oneAction = Opens(UIDefine::UI_IAPCASH),
               .isClose = true});
}
// Coins are sold for diamonds.
void PopUpManager::OpenGoToCoinShop() {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    OpenPopUp({.isOneBtn = !player || player->Cash() <= 0,
               .title = "shop_rmb_no",
               .content = "shop_no_coin_tips_1",
               .twoStr = "shop_coins",
               .twoAction = Opens(UIDefine::UI_SHOPCOIN)});
}

}  // namespace QuarinGame
