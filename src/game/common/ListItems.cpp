#include "game/common/ListItems.h"

namespace QuarinGame {

using Platform::Bind;

void ButtonIconItem::OnInit() {
    m_icon_img->AddClickCallBack(Bind<&ButtonIconItem::Select>(this));
    m_icon_img->AddLongPressCallBack(Bind(this, [this] { m_onItemIsLongPressed(true, m_item_id); }));
    m_icon_img->AddLongPressEndCallBack(Bind(this, [this] { m_onItemIsLongPressed(false, m_item_id); }));
}
void ButtonIconItem::Refresh(int32_t id, const std::string& icon_name, const std::string& /*info*/,
                             bool checked, const ItemCallback& clicked, const ItemCallback& pressed) {
    m_item_id = id;
    m_onItemIsClicked = clicked;
    m_onItemIsLongPressed = pressed;
    m_icon_img->SetSprite(icon_name);
    checked ? Select() : UnChecked();
}
void ButtonIconItem::Select() {
    m_selected_icon->SetVisible(true);
    m_onItemIsClicked(true, m_item_id);
}

void ToggleWithArrowTween::OnInit() {
    m_item_btn->AddChangeCallBack(Bind(this, [this](bool checked) {
        if (m_tween) m_tween->Play(/*forward=*/checked);
        m_icon_img->SetVisible(checked);
        m_onItemIsClicked(checked, m_item_id);
    }));
}
void ToggleWithArrowTween::Refresh(int32_t id, const std::string& info, bool checked,
                                   const ItemCallback& clicked) {
    m_item_id = id;
    m_onItemIsClicked = clicked;
    m_info_text->SetText(info);
    m_item_btn->SetChecked(checked);  // If this is a change, the callback above runs.
    m_icon_img->SetVisible(checked);
}

}  // namespace QuarinGame
