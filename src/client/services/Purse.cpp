#include "client/services/Purse.h"

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/ShopEvents.h"
#include "platform/Log.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame::Purse {

static bool KnowsTheMarket() { return GuidNewManager::Instance().GetProgressByIndex(Lesson::AllTabs); }

void PopUpBuyConfirm(EngineCore::UntilHidden& asker, int32_t cash, const SafeAction<>& buy, bool isInDoubt) {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    bool canPay = player && player->Cash() >= cash;  // else there is nothing to ask
    bool asks = isInDoubt || (GlobalInfo::Enable_Purchase() && KnowsTheMarket());
    if (cash <= 0 || !canPay || !asks) return buy();
    PopUpManager::OpenPopUp({.isOneBtn = false,
                             .title = "goods_buy",
                             .content = "shop_now_buying",
                             .content_param0 = std::to_string(cash),
                             .OneButtonText = "shop_no",
                             .twoStr = "UI.OK",
                             .twoAction = buy},
                            asker);
}

int32_t Stock(int64_t prop) {
    auto player = GlobalInfo::MY_PLAYER_INFO();
    auto* held = player ? player->GetBagInfosByID(prop) : nullptr;
    return held ? held->count : 0;
}

void GoToMarket(int64_t wanted) {
    if (!KnowsTheMarket()) return PopUpManager::OpenNormalOnePop("guid_shop_no");
    GameEvents::UIEvents::UI_Shop_Event::SentFor = Platform::Bind(nullptr, [wanted] { return wanted; });
    GameEvents::UIEvents::UI_GameEntry_Event::OnOpenPanel(UIDefine::UI_SHOP);
}

// Chinese shops say what is left of the price, in tenths. What is no round number is written as everywhere.
std::string DiscountText(int32_t perCent) {
    auto key = "market.off." + std::to_string(perCent), text = LocalizeModule::GetString(key);
    return text == key ? Platform::Join("-", perCent, "%") : text;
}

}  // namespace QuarinGame::Purse
