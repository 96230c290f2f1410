#include <algorithm>

#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "client/services/PlayerBag.h"
#include "client/session/OfPlayer.h"
#include "config/tables/PropTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/SystemEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/meta/officers/PolicePanels.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using GameEvents::NetWorkEvents::SendMsg;
using Platform::Bind;

// Refresh(icon_name, disable) in the header calls this: a disabled icon is grey and half transparent.
void IconGrayTransparent::Refresh(const std::string& icon_name, bool gray, float alpha) {
    m_icon_img->SetSprite(icon_name);
    m_icon_img->SetGray(gray);
    m_icon_bg->SetGray(gray);
    m_canvasgroup->SetAlpha(alpha);
}

// Players employ and promote officers with props: tools, which they keep, and parts (m_items), which are used
// up. Despite its name, ToolData is for both. The player has m_tool_count and needs m_tool_max_count.
void PoliceUpgradeUI::OnInit() {
    MakeToolSlots();
    MakePartSlots();
    for (size_t i = 0; i < m_upgrade_effects.size(); ++i) {
        std::string name = "UI_jingyuanpaiqian_xunzhang0" + std::to_string(i + 1);
        m_upgrade_effects[i] = Make<GameUIEffect>("Effect_Root:" + name);
        m_upgrade_effects[i]->SetEffectPrefabName(name + ".prefab");
    }
    m_upgrade_btn->SetText(LocalizeModule::GetString("UI_Police.upgrade"));
    m_employ_btn->SetText(LocalizeModule::GetString("UI_Police.employ"));

    m_back_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
        SetVisible(false);
        m_onBack();
    }));
    m_employ_btn->ClickSound = GameCustomAudioKey::policeman_hire;
    m_employ_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
        auto request = MakePlayerRequest<CSOfficerCombineRequest>();  // "combine": employs the officer
        request->set_officerid(m_officer_id);
        SendMsg(request);
    }));
    m_upgrade_btn->ClickSound = GameCustomAudioKey::policeman_promote;
    m_upgrade_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
        auto request = MakePlayerRequest<CSOfficerUpdateRequest>();
        request->set_playerofficerid(m_officer_server_id);
        SendMsg(request);
    }));
}

void PoliceUpgradeUI::MakeToolSlots() {
    for (size_t i = 0; i < m_tools.size(); ++i) {
        auto& tool = m_tools[i];
        tool.icon = Make<IconGrayTransparent>("Panel_Tools:Image" + std::to_string(i));
        ShowTipWhilePressed(tool.icon, tool.data, Bind(this, [this, &tool] {
                                // To the left of the icon.
                                float width = m_tool_tip->Widget()->Size().x;
                                m_tool_tip->SetX(tool.icon->X() - width / 2);
                                m_tool_tip->SetY(tool.icon->Y() + 20);
                            }));
    }
}
void PoliceUpgradeUI::MakePartSlots() {
    for (size_t i = 0; i < m_items.size(); ++i) {
        auto& part = m_items[i];
        part.root = Make<GameUIComponent>("Panel_Items:Image" + std::to_string(i));
        part.icon = part.root->Make<GameImage>("Icon");
        part.progress = part.root->Make<GameImage>("Icon_progress");
        part.owned = part.root->Make<GameLabel>("Text_Num");
        part.needed = part.root->Make<GameLabel>("Text_Max");
        ShowTipWhilePressed(part.icon, part.data, Bind(this, [this, &part, i] {
                                // To the left of the icon, and 30 pixels higher for each further slot.
                                m_tool_tip->SetPosition(part.icon->Position());
                                float width = m_tool_tip->Widget()->Size().x;
                                m_tool_tip->SetX(m_tool_tip->X() - width / 2 - 30);
                                m_tool_tip->SetY(m_tool_tip->Y() + 30 * static_cast<float>(i));
                            }));
    }
}
void PoliceUpgradeUI::ShowTipWhilePressed(const Weak<GameUIComponent>& icon, const ToolData& data,
                                          const SafeAction<>& placeTip) {
    icon->AddPressDownCallBack(Bind(this, [this, &data, placeTip] {
        AudioEvents::PlayEffectAudio(EngineCommonAudioKey::Button_Click_Common, {});
        m_tool_tip->Refresh(data.m_tool_id, data.m_tool_count, data.m_tool_max_count);
        placeTip();
        m_tool_tip->SetVisible(true);
    }));
    icon->AddPressUpCallBack(Bind<&PoliceUpgradeUI::HideTip>(this));
}

void PoliceUpgradeUI::HideTip() { m_tool_tip->SetVisible(false); }

void PoliceUpgradeUI::OnShow(const Value&) {
    HideTip();
    HideUpgradeEffect();
    // Releasing an icon while the game is in the background raises no event, so the tool tip would stay.
    WhileShown(SystemEvents::OnApplicationPause, Bind(this, [this](bool paused) {
                   if (!paused) HideTip();
               }));
}

void PoliceUpgradeUI::Refresh(const ConfOfficer& officer, const PlayerInfo::Officer& playerOfficer,
                              bool hasNewLevel) {
    HideTip();
    m_officer_id = officer.id;
    m_officer_server_id = playerOfficer ? playerOfficer->playerofficerid() : -1;
    int32_t level = playerOfficer ? playerOfficer->level() : 0;  // 0: not employed
    m_body_tex->SetTextureName(officer.portrait);
    m_body_tex->SetGray(level == 0);
    m_level_icon->SetSprite(PoliceUILogicAssist::GetPoliceRankIcon(level));
    m_name_title->SetText(LocalizeModule::GetString(officer.name));

    // The props that are needed for the next level. Null if the officer has the highest level.
    auto* formula = PoliceUILogicAssist::GetCombineInfo(officer, level + 1);
    for (auto& tool : m_tools) tool.icon->SetVisible(formula);
    for (auto& part : m_items) part.root->SetVisible(formula);
    bool hasAllProps = formula && ShowFormula(*formula);
    using enum ENUM_BTN_TYPE;
    if (!formula)
        SwitchUpgradAndEmployBtn(E_ALL_DISABLE);
    else if (hasAllProps)
        SwitchUpgradAndEmployBtn(level > 0 ? E_UPGRADE_ENABLE : E_EMPLOY_ENABLE);
    else
        SwitchUpgradAndEmployBtn(level > 0 ? E_UPGRADE_DISABLE : E_EMPLOY_DISABLE);
    hasNewLevel ? ShowUpgradeEffect(level) : HideUpgradeEffect();
}

bool PoliceUpgradeUI::ShowFormula(const ConfCombineFormula& formula) {
    auto iconOf = [](int64_t id) {
        auto* prop = ConfProp::Get(id);
        return prop ? prop->icon : "";
    };
    bool hasAll = true;
    auto ingredients = formula.Ingredients();  // the tools, then the parts
    for (size_t i = 0; i < m_tools.size(); ++i) {
        auto& [icon, data] = m_tools[i];
        auto& needed = ingredients[i];
        data = {needed.prop, PlayerBag::Count(needed.prop), needed.count};
        icon->Refresh(iconOf(data.m_tool_id), /*disable=*/!data.IsEnough());
        hasAll = hasAll && data.IsEnough();
    }
    for (size_t i = 0; i < m_items.size(); ++i) {
        auto& part = m_items[i];
        auto& needed = ingredients[ConfCombineFormula::toolCount + i];
        auto& data = part.data = {needed.prop, PlayerBag::Count(needed.prop), needed.count};
        part.root->SetVisible(data.m_tool_max_count > 0);
        part.icon->SetSprite(iconOf(data.m_tool_id));
        part.owned->SetText(data.m_tool_count);
        part.needed->SetText(data.m_tool_max_count);
        part.progress->SetFillAmmount(data.IsEnough() ? 1
                                                      : static_cast<float>(data.m_tool_count) /
                                                            static_cast<float>(data.m_tool_max_count));
        hasAll = hasAll && data.IsEnough();
    }
    return hasAll;
}

void PoliceUpgradeUI::SwitchUpgradAndEmployBtn(ENUM_BTN_TYPE type) {
    using enum ENUM_BTN_TYPE;
    // Despite its name, SetGrayAndUnClick(true) enables a button; false makes it grey and ignores taps.
    m_employ_btn->SetVisible(type == E_EMPLOY_DISABLE || type == E_EMPLOY_ENABLE);
    m_employ_btn->SetGrayAndUnClick(type == E_EMPLOY_ENABLE);
    m_upgrade_btn->SetVisible(type == E_UPGRADE_DISABLE || type == E_UPGRADE_ENABLE);
    m_upgrade_btn->SetGrayAndUnClick(type == E_UPGRADE_ENABLE);
}

void PoliceUpgradeUI::ShowUpgradeEffect(int32_t level) {
    if (level < 1 || level > ConfOfficer::highestLevel)
        // "No such officer level, so there is no effect for it"
        DebugUtil::LogError("没有的警员等级，没有对应的升级特效 ", level);
    // One effect for the levels up to 4, then one for every two levels. Unknown levels get the first.
    size_t effect = level < 5 || level > ConfOfficer::highestLevel ? 0 : (level - 3) / 2;
    HideUpgradeEffect();
    m_upgrade_effects[effect]->SetVisible(true);
}
void PoliceUpgradeUI::HideUpgradeEffect() {
    for (auto& effect : m_upgrade_effects) effect->SetVisible(false);
}

}  // namespace QuarinGame
