#include "client/Above.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "game/city/BigWorldManager.h"
#include "game/meta/mainscreen/GameEntry.h"
#include "game/meta/market/ShopHelper.h"
#include "game/meta/signin/SignInManager.h"
#include "net/Replies.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame::GameEntryHelper {

using namespace EngineCore;
using EngineCoreEvents::UIEvent::ShowUIEvent;
using EngineCoreEvents::UIEvent::ShowUIEventWithParam;
using GameEvents::NetWorkEvents::SendMsg;

void btnTransPanel(const std::string& name) {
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

namespace {

class Router final : public Platform::Object {
public:
    void OnProps(const std::shared_ptr<const SCPlayerPropResponse>& reply) {
        if (reply->reponsestatus().code() != 0) return;
        if (m_CurrentBtn == UIDefine::UI_BAG) ShowUIEventWithParam({.UIName = m_CurrentBtn, .Param = reply});
        if (m_CurrentBtn == UIDefine::UI_POLICE) ShowUIEvent(m_CurrentBtn);
    }
    void OnMarket(const std::shared_ptr<const MarketResponse>& reply) {
        // An open one takes the list by itself.
        auto shop = FrameMgr::Instance().GetFrame(UIDefine::UI_SHOP);
        bool isOpen = shop && shop->IsOpen();
        if (reply->category() == COMMON && m_CurrentBtn == UIDefine::UI_SHOP && !isOpen)
            ShopHelper::openShop(reply);
    }
};
Router& TheRouter() {
    static auto router = Platform::Make<Router>();
    return *router;
}

}  // namespace

static const AtStart serve([] {
    Above::MainScreen::SlidesRight =
        Platform::Bind(nullptr, [] { return S_TWEEN_DIR == ENUM_UI_TWEEN_DIR::E_RIGHT; });
});

void Listen() {
    Replies::Listen<&Router::OnProps>(&TheRouter());
    Replies::Listen<&Router::OnMarket>(&TheRouter());
}
void Ignore() {
    Replies::Ignore<&Router::OnProps>(&TheRouter());
    Replies::Ignore<&Router::OnMarket>(&TheRouter());
}

}  // namespace QuarinGame::GameEntryHelper
