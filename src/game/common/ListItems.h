#pragma once
#include "game/common/PictureWidgets.h"
#include "ui/windows/ControlWidgets.h"

namespace QuarinGame {

// Rows and cells that the lists of several windows share.

// Called when an item changes. The meaning of `state` is told where the callback is passed.
using ItemCallback = SafeAction<bool /*state*/, int32_t /*item id*/>;

// A picture that can be selected by a tap, such as a clue. The list must uncheck the other items itself.
class ButtonIconItem final : public EngineCore::GameUIComponent {
public:
    int32_t Item_id() const { return m_item_id; }
    // clicked is called with true on a tap, and at once if checked is true. pressed is called with true when
    // a long press begins, and with false when it ends. info isn't used.
    void Refresh(int32_t id, const std::string& icon_name, const std::string& info, bool checked,
                 const ItemCallback& clicked, const ItemCallback& pressed);
    void UnChecked() { m_selected_icon->SetVisible(false); }

private:
    void OnInit() override;
    void Select();

    int32_t m_item_id = 0;
    Weak<EngineCore::GameImage> m_icon_img = Make<EngineCore::GameImage>("Background:Icon"),
                                m_selected_icon = Make<EngineCore::GameImage>("Background:Checkmark");
    ItemCallback m_onItemIsClicked, m_onItemIsLongPressed;
};

// The header of a section that can be opened and closed. Shows an arrow while the section is open.
class ToggleWithArrowTween final : public EngineCore::GameUIComponent {
public:
    int32_t Item_id() const { return m_item_id; }
    // info: the title. checked: whether the section is open. clicked is called with true whenever the section
    // opens, and with false whenever it closes, also if Refresh() does that.
    void Refresh(int32_t id, const std::string& info, bool checked, const ItemCallback& clicked);

private:
    void OnInit() override;

    int32_t m_item_id = 0;
    Weak<Platform::Text> m_info_text = GetComponent<Platform::Text>();
    Weak<EngineCore::GameImage> m_icon_img = Make<EngineCore::GameImage>("Arrow");
    Weak<EngineCore::GameCheckBox> m_item_btn = Make<EngineCore::GameCheckBox>(gameObject());
    Weak<KXGUI::UITweener> m_tween = GetComponent<KXGUI::UITweener>();
    ItemCallback m_onItemIsClicked;
};

// An officer who can be chosen for a search. The portrait can be grey or blurred.
class CustomPoliceItem final : public EngineCore::GameUIComponent {
public:
    int64_t OfficerID = 0;

    void InitTex(const std::string& name) { m_police_head_tex->SetTextureName(name); }  // sets the portrait
    void InitMaterial() { m_police_head_tex->InitBlurMaterial(); }  // call before blurring it
    Weak<BlurGrayTexture> Police_head_tex() const { return m_police_head_tex; }

private:
    Weak<BlurGrayTexture> m_police_head_tex = Make<BlurGrayTexture>(gameObject());
};

}  // namespace QuarinGame
