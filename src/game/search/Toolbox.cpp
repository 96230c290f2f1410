#include "game/search/Toolbox.h"

#include <utility>

#include "client/services/MsgStatusCodeUtil.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/search/GameSkillManager.h"
#include "net/Replies.h"

namespace QuarinGame::SearchDisplay {

using namespace GameEvents;
using Platform::Bind;

void Toolbox::OnInit() { m_gameInternalShopComponent->OnBoughtEvent = Bind<&Toolbox::OnBought>(this); }

void Toolbox::OnShow(const Value&) {
    m_isPaused = false;
    m_autoUseItemAfterBuy = -1;
    WhileShown(MainGameEvents::OnGameStatusChange, Bind<&Toolbox::OnGameStatusChange>(this));
}
void Toolbox::OnHide() {
    Replies::StopListening<&Toolbox::OnSearchBuyPropInfoResponse>(this);
    m_gameInternalShopComponent->SetVisible(false);
    GameSkillManager::Instance().OnBreakPropSkill(m_props);  // ends the cool-downs
}

void Toolbox::RefreshPlayerPropItems(const std::vector<int64_t>& props) {
    m_props = props;
    m_useItemContainer->EnsureSize<UseableItem>(static_cast<int>(props.size()));
    auto buttons = PropButtons();
    for (size_t i = 0; i < props.size(); ++i) {
        buttons[i]->OnRequestBuyPropInfoEvent = Bind<&Toolbox::OnRequestBuyPropInfo>(this);
        buttons[i]->SetData(props[i]);
    }
}
std::vector<Weak<UseableItem>> Toolbox::PropButtons() const {
    std::vector<Weak<UseableItem>> buttons;
    for (int i = 0; i < m_useItemContainer->ChildCount(); ++i)
        buttons.push_back(m_useItemContainer->GetChild<UseableItem>(i));
    return buttons;
}
Weak<UseableItem> Toolbox::GetUseableItemByItemID(int64_t itemID) const {
    for (auto& button : PropButtons())
        if (button->ItemID() == itemID) return button;
    return {};
}
void Toolbox::SetEnable(bool enable) {
    for (auto& button : PropButtons()) button->SetEnableItem(enable);
}

// Requests an offer for the prop, and shows it when the reply arrives.
void Toolbox::OnRequestBuyPropInfo(int64_t propID) {
    Replies::Listen<&Toolbox::OnSearchBuyPropInfoResponse>(this);
    auto request = std::make_shared<CSMarketItemRequest>();
    request->set_propid(propID);
    NetWorkEvents::SendMsg(request);
}
void Toolbox::OnSearchBuyPropInfoResponse(const std::shared_ptr<const SCMarketItemResponse>& reply) {
    Replies::StopListening<&Toolbox::OnSearchBuyPropInfoResponse>(this);
    // The search may be paused, for example by a guide that waited for the tap. Ask again when it continues.
    if (m_isPaused) return void(m_autoUseItemAfterBuy = reply->marketitems().sellid());
    if (MsgStatusCodeUtil::OnError(*reply)) return;
    m_gameInternalShopComponent->SetBuyItemInfo(reply);
    m_gameInternalShopComponent->SetVisible(true);
    OnOffer();  // a callback of the HUD, which pauses the search
}
void Toolbox::OnBought(int64_t propID) {
    m_autoUseItemAfterBuy = propID;
    RefreshPlayerPropItems(m_props);
}

// The search is paused while the player buys a prop. When it continues, the prop is used.
void Toolbox::OnGameStatusChange(GameStatus status) {
    m_isPaused = status == GameStatus::PAUSE;
    if (status != GameStatus::GAMING) return;
    m_gameInternalShopComponent->SetVisible(false);
    auto button = GetUseableItemByItemID(std::exchange(m_autoUseItemAfterBuy, -1));
    if (button) button->BtnPropItem();  // presses the button
}

}  // namespace QuarinGame::SearchDisplay
