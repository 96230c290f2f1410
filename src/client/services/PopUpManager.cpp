#include "client/services/PopUpManager.h"

#include <algorithm>

#include "events/UIEvent.h"
#include "platform/system/Services.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/Hideable.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore::EngineCoreEvents;

// The message dialog has one or two buttons, which also close it. In PopUpData, OneButtonText and oneAction
// belong to the first, twoStr and twoAction to the second. isClose adds a close button. The texts are keys of
// the language table, except for content_param0: it replaces "{0}" in the content.
//
// In names, "cash" are the game's diamonds, and "vit" is the player's energy.

static void Open(const std::shared_ptr<const PopUpData>& data) {
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_POPUP, .Param = data});
}
void PopUpManager::OpenPopUp(const PopUpData& data) { Open(std::make_shared<const PopUpData>(data)); }
// The owner is the window or widget that opens the dialog. When it is hidden, the dialog closes, too.
void PopUpManager::OpenPopUp(const PopUpData& data, EngineCore::Hideable& owner) {
    auto shared = std::make_shared<PopUpData>(data);
    owner.AtHide([shared] { shared->isCancelled = true; });
    Open(shared);
}
void PopUpManager::OpenNormalOnePop(const std::string& content, const std::string& param) {
    OpenPopUp({.content = content, .content_param0 = param});
}

// Returns the action of a button that opens a window.
static SafeAction<> ActionToOpen(const char* window, const Platform::Value& param = {}) {
    return Platform::Bind([=] { UIEvent::ShowUIEventWithParam({.UIName = window, .Param = param}); });
}

// Tells players that they have too few diamonds. Its second button is the only way to the coin shop.
void PopUpManager::OpenCashBuyErrorPop(const std::string& content) {
    OpenPopUp({.isOneBtn = false,
               .content = content,
               .OneButtonText = "shop_no",
               .twoStr = "shop_go",
               .twoAction = ActionToOpen(UIDefine::UI_SHOPCOIN)});
}
void PopUpManager::OpenGoToVitShop() {
    constexpr bool isFastBuy = true;  // Meals give energy. These are eaten as soon as they are bought.
    OpenPopUp({.title = "UI_ENTER_GAME_NO_ENERGY",
               .content = "UI_ENERGY_buy",
               .OneButtonText = "shop_go",
               .oneAction = ActionToOpen(UIDefine::UI_SHOPENERGY, isFastBuy),
               .isClose = true});
}
static bool IsCashForSale() {
    auto offers = Platform::StoreService::Get().Offers();
    return std::any_of(offers.begin(), offers.end(), [](auto& offer) { return offer.isAvailable; });
}
void PopUpManager::OpenGoToCashShop() {
    if (!IsCashForSale())
        return OpenPopUp({.title = "UI_PLAYERINFO_CASH_NOT_ENOUTH", .content = "shop_no_store_tips"});
    OpenPopUp({.title = "UI_PLAYERINFO_CASH_NOT_ENOUTH",
               .content = "shop_no_note_tips",
               .OneButtonText = "shop_go",
               .oneAction = ActionToOpen(UIDefine::UI_IAPCASH),
               .isClose = true});
}
// Despite its name, only tells the player how to earn coins.
void PopUpManager::OpenGoToCoinShop() {
    OpenPopUp({.title = "shop_rmb_no", .content = "shop_no_coin_tips_1"});
}

}  // namespace QuarinGame
