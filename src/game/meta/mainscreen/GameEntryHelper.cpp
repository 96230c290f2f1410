#include "client/GameHooks.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/city/BigWorldManager.h"
#include "game/guide/GuidTools.h"
#include "game/meta/mainscreen/GameEntry.h"
#include "game/meta/market/ShopHelper.h"
#include "game/meta/signin/SignInManager.h"
#include "net/Replies.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using EngineCoreEvents::UIEvent::ShowUIEvent;
using EngineCoreEvents::UIEvent::ShowUIEventWithParam;
using GameEvents::NetWorkEvents::SendMsg;

// Functions for code in src/client, which must not include this folder.
static const AtStart setHooks([] {
    // Whether the window of the chosen tab moves to the right as it appears.
    GameHooks::MainScreen::SlidesInFromLeft =
        Platform::Bind<&GameEntryHelper::SlidesInFromLeft>(&GameEntryHelper::Instance());
    // Whether no window covers the main screen and its tabs.
    GameHooks::MainScreen::IsMainScreenFree = Platform::Bind(&GuidTools::IsMainScreenFree);
});

void GameEntryHelper::OnMainScreenShown() {
    Replies::Listen<&GameEntryHelper::OnProps>(this);
    Replies::Listen<&GameEntryHelper::OnMarket>(this);
    m_IsFirst = true;  // The next choice of the city tab will be the first.
}
void GameEntryHelper::OnMainScreenHidden() {
    Replies::StopListening<&GameEntryHelper::OnProps>(this);
    Replies::StopListening<&GameEntryHelper::OnMarket>(this);
    m_CurrentBtn = UIDefine::UI_CITY;
}

// Opens the window of the chosen tab, some only when the server has sent their data.
void GameEntryHelper::btnTransPanel(const std::string& window, ENUM_UI_TWEEN_DIR direction) {
    m_CurrentBtn = window;
    S_TWEEN_DIR = direction;
    if (window == UIDefine::UI_CITY) {
        SignInManager::OfferReward();  // the daily reward
        // The main screen itself chooses this tab when it appears. The city is loaded already then.
        if (!std::exchange(m_IsFirst, false)) BigWorldManager::Instance().EnterBigWorld();
    } else if (window == UIDefine::UI_POLICE || window == UIDefine::UI_BAG) {
        // Props are the items in the player's bag. To hire an officer ("police"), the player pays with props.
        SendMsg(std::make_shared<CSPlayerPropRequest>());
    } else if (window == UIDefine::UI_SHOP) {  // the market
        auto request = std::make_shared<MarketRequest>();
        request->set_category(COMMON);  // the permanent offers
        SendMsg(request);
    } else {
        ShowUIEvent(window);
    }
}

// The replies open nothing if the player has chosen another tab meanwhile.
void GameEntryHelper::OnProps(const std::shared_ptr<const SCPlayerPropResponse>& reply) {
    if (m_CurrentBtn != UIDefine::UI_BAG && m_CurrentBtn != UIDefine::UI_POLICE) return;
    if (int32_t code = reply->reponsestatus().code(); code != 0) {
        MsgStatusCodeUtil::OnError(code);  // tells the player why the window doesn't open
        return;
    }
    if (m_CurrentBtn == UIDefine::UI_BAG) ShowUIEventWithParam({.UIName = m_CurrentBtn, .Param = reply});
    if (m_CurrentBtn == UIDefine::UI_POLICE) ShowUIEvent(m_CurrentBtn);
}
void GameEntryHelper::OnMarket(const std::shared_ptr<const MarketResponse>& reply) {
    // If the market is open already, its window handles the reply.
    auto market = FrameMgr::Instance().GetFrame(UIDefine::UI_SHOP);
    bool isOpen = market && market->IsOpen();
    if (m_CurrentBtn != UIDefine::UI_SHOP || isOpen) return;
    MsgStatusCodeUtil::OnError(*reply);  // The reply may contain the offers all the same.
    if (reply->category() == COMMON) ShopHelper::openShop(reply);
}

void ReturnToCity() {
    // Keep the main screen with its banner, the tutorial (UI_GUID and UI_BUILD_TOP), debug commands (UI_GM),
    // and the common dialog (UI_POPUP): it may ask whether to reconnect, and a paused game waits for that.
    FrameMgr::Instance().HideAllFrames({UIDefine::UI_BANNER, UIDefine::UI_GAMEENTRY, UIDefine::UI_GM,
                                        UIDefine::UI_BUILD_TOP, UIDefine::UI_GUID, UIDefine::UI_POPUP});
    GameEvents::UIEvents::UI_GameEntry_Event::OnOpenPanel(UIDefine::UI_CITY);  // chooses the city tab
    // Show the button that opens the list of limited-time activities.
    GameEvents::UIEvents::UI_GameEntry_Event::OnControlActivity(/*visible=*/true);
}

}  // namespace QuarinGame
