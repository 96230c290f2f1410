#pragma once
#include <array>

#include "game/common/PictureWidgets.h"
#include "game/common/PoliceUILogicAssist.h"
#include "game/common/ToolTip.h"
#include "platform/canvas/Canvas.h"
#include "ui/windows/GameUIEffect.h"

// PoliceUpgradeUI and PoliceDetailUI are panels of the officers' window. One of them is shown beside the
// list, for the chosen officer. ConfOfficer describes an officer for all players. PlayerInfo::Officer is this
// player's record of an officer they have employed, with the officer's level.
namespace QuarinGame {

// An icon with a background, grey and half transparent if disabled.
class IconGrayTransparent final : public EngineCore::GameUIComponent {
public:
    void Refresh(const std::string& icon_name, bool disable) {
        Refresh(icon_name, disable, disable ? 0.5f : 1);
    }
    void Refresh(const std::string& icon_name, bool gray, float alpha);

private:
    Weak<EngineCore::GameImage> m_icon_bg = Make<EngineCore::GameImage>(gameObject()),
                                m_icon_img = Make<EngineCore::GameImage>("Icon");
    Weak<Platform::CanvasGroup> m_canvasgroup = GetComponent<Platform::CanvasGroup>();
};

// Shows the props that the player needs to employ or promote ("upgrade") the officer, and the button for it.
// These props are tools, which the player keeps, and parts ("items"), which are used up.
class PoliceUpgradeUI final : public EngineCore::GameUIComponent {
public:
    void RegisterBack(const SafeAction<>& back) { m_onBack = back; }  // for taps on the back button
    // playerOfficer: a shared pointer; null if the officer isn't employed. hasNewLevel: the officer was just
    // employed or promoted, which plays an effect.
    void Refresh(const ConfOfficer& officer, const PlayerInfo::Officer& playerOfficer, bool hasNewLevel);

private:
    using GameButton = EngineCore::GameButton;
    using GameImage = EngineCore::GameImage;
    using GameLabel = EngineCore::GameLabel;

    // A required tool or, despite the name, a required part.
    struct ToolData {
        int64_t m_tool_id = 0;
        int32_t m_tool_count = 0;      // how many the player has
        int32_t m_tool_max_count = 0;  // how many are needed
        bool IsEnough() const { return m_tool_count >= m_tool_max_count; }
    };
    struct PartSlot {
        Weak<EngineCore::GameUIComponent> root;
        Weak<GameImage> icon, progress;
        Weak<GameLabel> owned, needed;
        ToolData data;
    };
    struct ToolSlot {
        Weak<IconGrayTransparent> icon;
        ToolData data;
    };

    void OnInit() override;
    void OnShow(const Platform::Value&) override;
    void MakeToolSlots();
    void MakePartSlots();
    // placeTip() moves the tool tip to the icon.
    void ShowTipWhilePressed(const Weak<EngineCore::GameUIComponent>& icon, const ToolData& data,
                             const SafeAction<>& placeTip);
    // Shows the props in the formula. Returns whether the player has enough of each.
    bool ShowFormula(const ConfCombineFormula& formula);
    // The button that is shown, and whether it can be tapped.
    enum class ENUM_BTN_TYPE {
        E_ALL_DISABLE,  // no button: the officer has the highest level
        E_EMPLOY_DISABLE,
        E_EMPLOY_ENABLE,
        E_UPGRADE_DISABLE,
        E_UPGRADE_ENABLE
    };
    void SwitchUpgradAndEmployBtn(ENUM_BTN_TYPE type);
    void ShowUpgradeEffect(int32_t level);
    void HideUpgradeEffect();
    void HideTip();

    int64_t m_officer_id = 0;
    int64_t m_officer_server_id = -1;  // id of the player's record of the officer; -1: not employed
    SafeAction<> m_onBack;
    Weak<EngineCore::GameTexture> m_body_tex = Make<EngineCore::GameTexture>("BG_Frame:Portrait");
    Weak<GameImage> m_level_icon = Make<GameImage>("Image_Level:icon");
    Weak<GameLabel> m_name_title = Make<GameLabel>("Image_Level:title");
    Weak<ToolTip> m_tool_tip = Make<ToolTip>("Panel_Tools:Tips_BG");
    Weak<GameButton> m_back_btn = Make<GameButton>("btnBack"), m_upgrade_btn = Make<GameButton>("btnUpgrade"),
                     m_employ_btn = Make<GameButton>("btnEmploy");
    std::array<ToolSlot, 5> m_tools;
    std::array<PartSlot, 4> m_items;                      // the parts
    std::array<Weak<GameUIEffect>, 4> m_upgrade_effects;  // each is for several levels
};

// Shows the officer's skill, abilities and traits.
class PoliceDetailUI final : public EngineCore::GameUIComponent {
public:
    void RegisterBack(const SafeAction<>& back) { m_onBack = back; }
    void Refresh(const ConfOfficer& officer, const PlayerInfo::Officer& playerOfficer);

private:
    using GameImage = EngineCore::GameImage;
    using GameLabel = EngineCore::GameLabel;

    void OnInit() override;

    SafeAction<> m_onBack;
    Weak<EngineCore::GameButton> m_back_btn = Make<EngineCore::GameButton>("btnBack");
    // The rank is a badge for the officer's level. The quality is their rarity, from "N" to "SSR"; the prefab
    // calls it "rank_lvl".
    Weak<GameImage> m_icon = Make<GameImage>("Image_Head:icon"), m_rank = Make<GameImage>("Image_Head:Image"),
                    m_skill_icon = Make<GameImage>("miaosu:skill_icon");
    Weak<GameLabel> m_name = Make<GameLabel>("Image_Head:title"),
                    m_quality = Make<GameLabel>("Image_Head:rank_lvl"),
                    m_skill_desc = Make<GameLabel>("miaosu:Tips"),
                    m_observation = Make<GameLabel>("Ability:Text_Observation:Text"),
                    m_memory = Make<GameLabel>("Ability:Text_Memory:Text"),
                    m_attention = Make<GameLabel>("Ability:Text_Attention:Text"),
                    m_willpower = Make<GameLabel>("Ability:Text_WillPower:Text");
    Weak<GameUIRadarImage> m_radar = Make<GameUIRadarImage>("Ability:Image_Root:Image");
    std::array<Weak<GameLabel>, 6> m_traits;
};

}  // namespace QuarinGame
