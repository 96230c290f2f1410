#include "game/search/SearchTools.h"

#include <algorithm>

#include "client/services/Analytics.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/services/PlayerBag.h"
#include "client/session/GlobalInfo.h"
#include "config/local/GameConst.h"
#include "config/tables/PropTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/MainGameEvents.h"
#include "events/game/PauseEvents.h"
#include "events/game/ShopEvents.h"
#include "events/game/SkillEvents.h"
#include "game/common/BuyManager.h"
#include "game/common/SkillUtil.h"
#include "game/search/GameSkillManager.h"
#include "net/Replies.h"
#include "platform/Log.h"

namespace QuarinGame::SearchDisplay {

using namespace Platform;
using namespace GameEvents;
using EngineCoreEvents::AudioEvents::PlayEffectAudio;

// Widgets of the search, in which the player looks for hidden items. The player uses props, such as a
// magnifier, and officers help by themselves. Both have skills, which cool down after each use and can then
// be used again. carryId is the id of a skill's "carrier": of the prop or the officer.

static const ConfSkill* SkillOfProp(int64_t propId) {
    auto* prop = ConfProp::Get(propId);
    return prop && prop->skillId > 0 ? ConfSkill::Get(prop->skillId) : nullptr;
}
// Whether the skill finds or shows items.
bool UseableItem::IsFunctionProp(const ConfSkill& skill) {
    return skill.type == ConfSkill::Hint || skill.type == ConfSkill::AutoPick;
}

// UseableItem: the button that uses a prop, or offers it for sale if the player has run out of it.
void UseableItem::SetData(int64_t id) {
    m_propId = id;
    m_confSKill = SkillOfProp(id);
    auto* prop = ConfProp::Get(id);
    SetVisible(prop != nullptr);
    if (!prop) return;
    m_imgItem->SetSprite(prop->icon);
    ShowStock();
}
void UseableItem::ShowStock() {
    int32_t count = PlayerBag::Count(m_propId);
    m_lbRemain->SetText(count > 0 ? std::to_string(count) : "+");
    m_imgItem->SetGray(count <= 0);
}

void UseableItem::OnInit() {
    m_btnItem->ClickSound = "";
    m_btnItem->AddClickCallBack(Bind<&UseableItem::BtnPropItem>(this));
    m_effect->SetEffectPrefabName("UI_xunzhao.prefab");
}
void UseableItem::OnShow(const Value&) {
    m_blockingPropId = 0;  // the prop whose cool-down blocks this button; 0: none
    WhileShown(Skill_Event::OnSkillFinish, Bind<&UseableItem::OnSkillFinish>(this));
    WhileShown(Skill_Event::OnSkillCDOver, Bind<&UseableItem::OnSkillCDOver>(this));
    // The image shows the cool-down, which stops while the search is paused.
    WhileShown(MainGameEvents::OnGameStatusChange, Bind<&GameFilledImage::SetGameStatus>(m_fillImage.Get()));
    m_effect->SetVisible(false);
}

void UseableItem::BtnPropItem() {
    if (m_blockingPropId != 0)
        return DebugUtil::Log("prop ", m_propId, " is blocked by the cool-down of prop ", m_blockingPropId);
    bool isEmpty = PlayerBag::Count(m_propId) < 1;
    // Props with a skill play their own sound when the server has allowed their use.
    if (isEmpty || !m_confSKill) PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
    if (isEmpty) return OnRequestBuyPropInfoEvent(m_propId);
    if (!m_confSKill) return;
    GameSkillManager::Instance().OnStartSkill(m_propId);
    LogEvent(UBSEventKeyName::game_use_propitem, static_cast<float>(m_propId));
}

// Whether the cool-down of another prop, with the skill usedSkill, blocks this button. Props that find or
// show items block each other, and also buttons whose prop has run out: it can't be bought meanwhile.
bool UseableItem::IsBlockedBy(const ConfSkill& usedSkill) const {
    if (!IsFunctionProp(usedSkill)) return false;
    bool hasRunOut = PlayerBag::Count(m_propId) < 1;
    return hasRunOut || (m_confSKill && IsFunctionProp(*m_confSKill));
}

// Called when a skill was used.
void UseableItem::OnSkillFinish(int64_t carryId) {
    auto* skill = SkillOfProp(carryId);  // null for an officer, whose id is no prop id
    if (!skill) return;
    if (carryId == m_propId) {  // this button's prop was used
        GlobalInfo::MY_PLAYER_INFO()->RemoveOneProp(m_propId);
        m_lbRemain->SetText(PlayerBag::Count(m_propId));  // A "0" becomes "+" after the cool-down.
        m_effect->SetVisible(false);                      // restarts the effect
        m_effect->SetVisible(true);
    } else if (m_blockingPropId == m_propId || !IsBlockedBy(*skill)) {
        return;  // This button's own prop cools down already, or the other prop doesn't block the button.
    }
    m_fillImage->SetFillTime(static_cast<float>(skill->cd));
    m_blockingPropId = carryId;
}
void UseableItem::OnSkillCDOver(int64_t carryId) {
    if (carryId != m_blockingPropId) return;
    m_blockingPropId = 0;
    ShowStock();
}

// HeroItem: the icon of an officer's skill. It turns grey at the first use and stays so, although the
// officer can use the skill again.
void HeroItem::SetData(const PlayerInfo::Officer& officer) {
    m_officerInfo = officer;
    auto* row = ConfOfficer::Get(officer->officerid());
    auto* skill = row ? ConfSkill::Get(SkillTools::GetSkillIdByLevel(*row, officer->level())) : nullptr;
    if (!skill) return;
    m_icon->SetSprite(skill->icon);
    // `phase` tells who can use a skill. If the tables give an officer one for props, it is never used.
    m_icon->SetGray(skill->phase != ConfSkill::OfAnOfficer);
}
void HeroItem::OnShow(const Value&) {
    WhileShown(Skill_Event::OnSkillFinish, Bind<&HeroItem::OnSkillFinish>(this));
}
void HeroItem::OnSkillFinish(int64_t carryId) {
    if (m_officerInfo && carryId == m_officerInfo->playerofficerid()) m_icon->SetGray(true);
}

// GameInternalShopComponent: the panel that offers a prop for sale.
void GameInternalShopComponent::OnInit() {
    m_btnAddNum->ClickSound = m_btnMinus->ClickSound = GameCustomAudioKey::shop_add;
    m_btnAddNum->AddClickCallBack(Bind<&GameInternalShopComponent::OnBtnAddBuyNumberClick>(this));
    m_btnMinus->AddClickCallBack(Bind<&GameInternalShopComponent::OnBtnMinusBuyNumberClick>(this));
    m_btnBuy->ClickSound = "";
    m_btnBuy->AddClickCallBack(Bind<&GameInternalShopComponent::OnBtnBuyClick>(this));
    m_btnClose->ClickSound = EngineCommonAudioKey::Close_Window;
    m_btnClose->AddClickCallBack(Bind<&GameInternalShopComponent::Close>(this));
}
void GameInternalShopComponent::OnShow(const Value&) {
    m_isBuying = false;
    WhileShown(BuyEvent::OnShopReq, Bind<&GameInternalShopComponent::OnRequested>(this));
    WhileShown(BuyEvent::OnShopRes, Bind<&GameInternalShopComponent::OnBuyPropResponse>(this));
    EngineCore::Replies::ListenWhileShown<&GameInternalShopComponent::OnBag>(this);
}

void GameInternalShopComponent::SetBuyItemInfo(
    const std::shared_ptr<const SCMarketItemResponse>& marketItemInfo) {
    m_itemInfo = marketItemInfo;
    auto& offer = marketItemInfo->marketitems();  // one offer; id() is its own id, sellid() the prop's
    auto* prop = ConfProp::Get(offer.sellid());
    if (!prop) return DebugUtil::LogError("no item:", offer.sellid());
    RefreshUI(*prop);
}
void GameInternalShopComponent::RefreshUI(const ConfProp& prop) {
    auto& offer = m_itemInfo->marketitems();
    m_lbItemName->SetText(LocalizeModule::GetString(prop.name));
    m_lbItemDesc->SetText(LocalizeModule::GetString(prop.description));
    m_imgItemIcon->SetSprite(prop.icon);
    constexpr int32_t unlimited = -1;
    bool isLimited = offer.buylimit() != unlimited;
    constexpr int32_t highestCount = 9999;
    m_buyNumLimit = isLimited ? offer.buylimit() : highestCount;
    m_buylimitComponent->SetVisible(isLimited);
    m_lbBuyMaxLimit->SetText(m_buyNumLimit);
    m_imgMoneyTypeIcon->SetSprite(offer.costtype() == CostType::COST_COIN ? GameConst::COIN_ICON
                                                                          : GameConst::CASH_ICON);
    SetCurrentBuyNum(1);
    auto& discount = offer.discountinfo();
    m_imgDiscountFlag->SetVisible(discount.discount() != 0);
    m_lbDiscount->SetText(std::to_string(discount.discount()) + "%");
    if (discount.discount() != 0) m_imgDiscountFlag->SetSprite(discount.discounticon());
}

int32_t GameInternalShopComponent::Cost() const {
    auto& offer = m_itemInfo->marketitems();  // discountcost is 0 without a discount
    return offer.discountinfo().discountcost() != 0 ? offer.discountinfo().discountcost() : offer.cost();
}
void GameInternalShopComponent::SetCurrentBuyNum(int32_t count) {
    m_currentBuyNum = count;
    auto& offer = m_itemInfo->marketitems();
    m_lbBuyNum->SetText(count);
    m_lbOriginPrice->SetText(offer.cost() * count);
    m_originPriceComponent->SetVisible(offer.discountinfo().discountcost() != 0);
    m_lbTotalPriceAfterDiscount->SetText(Cost() * count);
}

void GameInternalShopComponent::OnBtnAddBuyNumberClick() {
    SetCurrentBuyNum(std::min(m_currentBuyNum + 1, m_buyNumLimit));
}
void GameInternalShopComponent::OnBtnMinusBuyNumberClick() {
    SetCurrentBuyNum(std::max(m_currentBuyNum - 1, 0));
}

void GameInternalShopComponent::OnBtnBuyClick() {
    if (m_currentBuyNum == 0) return;
    auto& offer = m_itemInfo->marketitems();
    // Buys the offer, which consists of one prop, m_currentBuyNum times.
    BuyManager::Instance().ShopBuy(*this, offer.id(), m_currentBuyNum, /*prop_count=*/1, ShopType::Prop,
                                   Cost() * m_currentBuyNum, offer.costtype());
    LogEvent(UBSEventKeyName::game_propuse, {},  // in spite of its name, this event reports purchases
             UBSParams{{UBSParamKeyName::PropItem_ID, offer.id()},
                       {UBSParamKeyName::PropItem_Num, int64_t{m_currentBuyNum}}});
}
// Also called for purchases in other windows, such as that of coins. Only the reply to this panel's own
// purchase must close the panel.
void GameInternalShopComponent::OnRequested(int64_t marketID, int32_t, int32_t, ShopType) {
    m_isBuying = marketID == m_itemInfo->marketitems().id();
}
void GameInternalShopComponent::OnBuyPropResponse(std::shared_ptr<const MarkeBuyResponse> reply) {
    if (!std::exchange(m_isBuying, false)) return;
    if (!MsgStatusCodeUtil::OnError(*reply) && reply->props().count() > 0) {
        GlobalInfo::MY_PLAYER_INFO()->AddSingleBagInfo(reply->props().propid(), reply->props().count());
        OnBoughtEvent(reply->props().propid());  // Toolbox uses the prop when the search continues.
    }
    Close();
}
// The panel only offers props that the player doesn't have. If an update of the bag contains the prop, the
// purchase succeeded, but its reply was lost.
void GameInternalShopComponent::OnBag(const std::shared_ptr<const SCPlayerPropResponse>&) {
    int64_t offered = m_itemInfo->marketitems().sellid();
    if (PlayerBag::Count(offered) < 1) return;
    OnBoughtEvent(offered);
    Close();
}
void GameInternalShopComponent::Close() {
    SetVisible(false);
    UIEvents::UI_Pause_Event::OnClosePauseFrame();  // continues the search
}

}  // namespace QuarinGame::SearchDisplay
