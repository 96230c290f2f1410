#include "client/GameHooks.h"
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

static const AtStart serve([] {
    GameHooks::MainScreen::SlidesRight =
        Platform::Bind<&GameEntryHelper::SlidesRight>(&GameEntryHelper::Instance());
    GameHooks::MainScreen::IsMainScreenFree = Platform::Bind(nullptr, &GuidTools::IsMainScreenFree);
});

void GameEntryHelper::OnMainScreenShown() {
    Replies::Listen<&GameEntryHelper::OnProps>(this);
    Replies::Listen<&GameEntryHelper::OnMarket>(this);
    m_IsFirst = true;
}
void GameEntryHelper::OnMainScreenHidden() {
    Replies::Ignore<&GameEntryHelper::OnProps>(this);
    Replies::Ignore<&GameEntryHelper::OnMarket>(this);
    m_CurrentBtn = UIDefine::UI_CITY;
}

void GameEntryHelper::btnTransPanel(const std::string& name, ENUM_UI_TWEEN_DIR slides) {
    m_CurrentBtn = name;
    S_TWEEN_DIR = slides;
    if (name == UIDefine::UI_CITY) {
        SignInManager::Check();
        if (!std::exchange(m_IsFirst, false)) BigWorldManager::Instance().EnterBigWorld();
    } else if (name == UIDefine::UI_POLICE || name == UIDefine::UI_BAG) {
        SendMsg(std::make_shared<CSPlayerPropRequest>());
    } else if (name == UIDefine::UI_SHOP) {
        auto request = std::make_shared<MarketRequest>();
        request->set_category(COMMON);
        SendMsg(request);
    } else {
        ShowUIEvent(name);
    }
}

void GameEntryHelper::OnProps(const std::shared_ptr<const SCPlayerPropResponse>& reply) {
    if (reply->reponsestatus().code() != 0) return;
    if (m_CurrentBtn == UIDefine::UI_BAG) ShowUIEventWithParam({.UIName = m_CurrentBtn, .Param = reply});
    if (m_CurrentBtn == UIDefine::UI_POLICE) ShowUIEvent(m_CurrentBtn);
}
void GameEntryHelper::OnMarket(const std::shared_ptr<const MarketResponse>& reply) {
    // An open market window handles the reply itself.
    auto shop = FrameMgr::Instance().GetFrame(UIDefine::UI_SHOP);
    bool isOpen = shop && shop->IsOpen();
    if (reply->category() == COMMON && m_CurrentBtn == UIDefine::UI_SHOP && !isOpen)
        ShopHelper::openShop(reply);
}

void ReturnToCity() {
    // The dialog may still be loading. If it asks whether to reconnect, the game stays paused without it.
    FrameMgr::Instance().HideAllFrames({UIDefine::UI_BANNER, UIDefine::UI_GAMEENTRY, UIDefine::UI_GM,
                                        UIDefine::UI_BUILD_TOP, UIDefine::UI_GUID, UIDefine::UI_POPUP});
    GameEvents::UIEvents::UI_GameEntry_Event::OnOpenPanel(UIDefine::UI_CITY);
    GameEvents::UIEvents::UI_GameEntry_Event::OnControlActivity(true);
}

}  // namespace QuarinGame
