#include "game/meta/bag/BagPropInfo.h"

#include "client/player/GuidNewManager.h"
#include "client/services/LocalizeModule.h"
#include "client/services/PopUpManager.h"
#include "config/tables/OfficerTables.h"
#include "config/tables/PropTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/game/GameEntryEvents.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

using enum ConfProp::Limit;

// Which actions are forbidden: a sum of noUse and noSale.
static int32_t LimitOf(const ConfProp& prop) {
    auto* skill = prop.skillId > 0 ? ConfSkill::Get(prop.skillId) : nullptr;
    // `phase` tells whose skill it is: an officer's (2), a tool's (3) or a meal's (4). Only meals can be used
    // at any time, the others during searches.
    bool worksOnlyInSearches = skill && skill->phase < ConfSkill::OfAMeal;
    return prop.tradeLimit | (worksOnlyInSearches ? noUse : 0);
}

static void OpenMarket() {
    // The market stays locked until the tutorial has introduced all tabs.
    if (!GuidNewManager::Instance().GetProgressByIndex(Lesson::AllTabs))
        return PopUpManager::OpenNormalOnePop("guid_shop_no");
    GameEvents::UIEvents::UI_GameEntry_Event::OnOpenPanel(UIDefine::UI_SHOP);
}

void UIBagPropInfo::OnInit() {
    // OpenDialog() plays the sound of these buttons. The market has a sound of its own.
    m_Sale_btn->ClickSound = "";
    m_Sale_btn->AddClickCallBack(
        Bind(this, [this](const Weak<SceneObject>&) { OpenDialog(PropInfoTypeEnum::Sale); }));
    m_Use_btn->ClickSound = "";
    m_Use_btn->AddClickCallBack(
        Bind(this, [this](const Weak<SceneObject>&) { OpenDialog(PropInfoTypeEnum::Use); }));
    m_MultiFunc_btn->ClickSound = "";
    m_MultiFunc_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
        m_currentInfo_enum == PropInfoTypeEnum::Shop ? OpenMarket() : OpenDialog(m_currentInfo_enum);
    }));
}

void UIBagPropInfo::setInfoData(const PropData& stack) {
    m_curPropData = stack;
    auto& prop = *stack.prop;
    m_Icon_img->SetSprite(prop.icon);
    m_Title_lab->SetText(LocalizeModule::GetString(prop.name));
    m_Sum_lab->SetText("x" + std::to_string(stack.num));
    m_Content_lab->SetText(LocalizeModule::GetString(prop.description));
    m_Money_lab->SetText(prop.SellPrice());

    int32_t limit = LimitOf(prop);
    if (limit < 0 || limit > (noUse | noSale)) return;  // unknown value: leave the buttons as they are
    bool canSell = !(limit & noSale), canUse = !(limit & noUse);
    // If only one action is possible, m_MultiFunc_btn replaces the two buttons.
    SetSingleButton(canSell == canUse ? PropInfoTypeEnum::None
                    : canSell         ? PropInfoTypeEnum::Sale
                                      : PropInfoTypeEnum::Use);
    m_Sale_btn->SetVisible(canSell && canUse);
    m_Use_btn->SetVisible(canSell && canUse);
    m_SaleUseNode_obj->SetVisible(canSell);  // the price
    m_NoSaleTip_lab->SetVisible(canUse && !canSell);
}

// The selected page is empty: shows only a button that opens the market.
void UIBagPropInfo::setNoInfoData() {
    SetSingleButton(PropInfoTypeEnum::Shop);
    for (auto& hidden :
         {Weak<Component>(m_Sale_btn), Weak<Component>(m_Use_btn), m_SaleUseNode_obj, m_NoSaleTip_lab})
        hidden->SetVisible(false);
}

// Sets what m_MultiFunc_btn does. None hides it.
void UIBagPropInfo::SetSingleButton(PropInfoTypeEnum action) {
    m_currentInfo_enum = action;
    bool isShop = action == PropInfoTypeEnum::Shop;
    m_MsgNode_obj->SetVisible(!isShop);  // picture and texts of the stack
    m_ShopTips_lab->SetVisible(isShop);
    m_MultiFunc_btn->SetVisible(action != PropInfoTypeEnum::None);
    m_MultiFunc_btn->SetText(LocalizeModule::GetString(action == PropInfoTypeEnum::Use ? "bag.use"
                                                       : isShop                        ? "bag.shop"
                                                                                       : "bag.sale"));
    // A button that sells is less prominent than one that uses the prop or opens the market.
    m_MultiFunc_btn->GetComponent<KXGUI::LazyLoadImage>()->SetSpriteName(
        action == PropInfoTypeEnum::Sale ? "btn_common_2.png" : "btn_common_1.png");
}

void UIBagPropInfo::OpenDialog(PropInfoTypeEnum action) {
    EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
    BagUseDialogHelper::EnterBagUseDialog({m_curPropData, action});
}

}  // namespace QuarinGame
