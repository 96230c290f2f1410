#include "client/services/PopUpManager.h"

#include <algorithm>

#include "events/UIEvent.h"
#include "platform/system/Services.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UntilHidden.h"

namespace QuarinGame {

using namespace EngineCore::EngineCoreEvents;

static void Open(const std::shared_ptr<const PopUpData>& data) {
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_POPUP, .Param = data});
}
void PopUpManager::OpenPopUp(const PopUpData& data) { Open(std::make_shared<const PopUpData>(data)); }
void PopUpManager::OpenPopUp(const PopUpData& data, EngineCore::UntilHidden& owner) {
    auto shared = std::make_shared<PopUpData>(data);
    owner.AtHide([shared] { shared->isCancelled = true; });
    Open(shared);
}
void PopUpManager::OpenNormalOnePop(const std::string& content, const std::string& param) {
    OpenPopUp({.content = content, .content_param0 = param});
}

// Returns an action for a button.
static SafeAction<> OpenerOf(const char* window, const Platform::Value& param = {}) {
    return Platform::Bind(nullptr,
                          [=] { UIEvent::ShowUIEventWithParam({.UIName = window, .Param = param}); });
}

void PopUpManager::OpenCashBuyErrorPop(const std::string& content) {
    OpenPopUp({.isOneBtn = false,
               .content = content,
               .OneButtonText = "shop_no",
               .twoStr = "shop_go",
               .twoAction = OpenerOf(UIDefine::UI_SHOPCOIN)});
}
void PopUpManager::OpenGoToVitShop() {
    constexpr bool isFastBuy = true;
    OpenPopUp({.title = "UI_ENTER_GAME_NO_ENERGY",
               .content = "UI_ENERGY_buy",
               .OneButtonText = "shop_go",
               .oneAction = OpenerOf(UIDefine::UI_SHOPENERGY, isFastBuy),
               .isClose = true});
}
// "Cash" is the name of the diamonds in code.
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
               .oneAction = OpenerOf(UIDefine::UI_IAPCASH),
               .isClose = true});
}
void PopUpManager::OpenGoToCoinShop() {
    OpenPopUp({.title = "shop_rmb_no", .content = "shop_no_coin_tips_1"});
}

}  // namespace QuarinGame
