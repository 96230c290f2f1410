#include "game/common/ToolTip.h"

#include <algorithm>

#include "client/services/BaseViewComponet.h"
#include "client/services/LocalizeModule.h"
#include "config/tables/PropTables.h"
#include "game/common/DropItemIcon.h"
#include "platform/canvas/ScreenPoints.h"
#include "ui/toolkit/LazyLoad.h"

namespace QuarinGame {

using namespace EngineCore;

namespace {
// A line of the tool tip. It shows an address: a way to get the prop.
class AddressItemView final : public GameUIComponent {
public:
    void Refresh(const std::string& address) { m_address_txt->SetText(LocalizeModule::GetString(address)); }

private:
    Weak<GameLabel> m_address_txt = Make<GameLabel>("Text");
};
}  // namespace

// cur_count is how many the player has, max_count how many they need. The text is red if they have too few.
void ToolTip::Refresh(int64_t item_id, int32_t cur_count, int32_t max_count) {
    auto* prop = ConfProp::Get(item_id);
    if (!prop) return;
    m_tool_name->SetText(LocalizeModule::GetString(prop->name));
    m_icon->SetSprite(prop->icon);
    m_descs->SetText(LocalizeModule::GetString(prop->description));
    m_num->SetText(CountText(cur_count, max_count));
    constexpr Colour red{1, 0.3f, 0.2f, 1}, white{};
    m_num->SetColor(cur_count < max_count ? red : white);

    auto addresses = prop->address;
    std::erase(addresses, "");
    auto rows = static_cast<int>(addresses.size());
    m_address_grid->EnsureSize<AddressItemView>(rows);
    for (int i = 0; i < rows; ++i) m_address_grid->GetChild<AddressItemView>(i)->Refresh(addresses[i]);
    // Height of the background without lines, and height of a line.
    constexpr float C_BG_EXCEPT_GRID_H = 145, C_ADDRESS_ITEM_H = 25;
    m_bg->Widget()->SetSizeDelta(
        {m_bg->Widget()->Size().x, C_BG_EXCEPT_GRID_H + C_ADDRESS_ITEM_H * static_cast<float>(rows)});
}
std::string ToolTip::CountText(int32_t cur_count, int32_t max_count) const {
    return std::to_string(cur_count) + " / " + std::to_string(max_count);
}

namespace {

// The tool tip of ToolTipsUILogic. Omits the required count if it is 0, and shows no count if both are 0.
class ToolTipsView final : public ToolTip {
    std::string CountText(int32_t cur_count, int32_t max_count) const override {
        if (max_count) return ToolTip::CountText(cur_count, max_count);
        return cur_count ? std::to_string(cur_count) : "";
    }
};

// The window that explains a prop while its icon is pressed.
class ToolTipsUILogic final : public BaseViewComponetLogic {
public:
    ToolTipsUILogic() { NeedUpdateByFrame = true; }

private:
    void OnShow(const Value& param) override {
        auto data = param.Shared<ToolTipsData>();
        if (!data) return;
        m_data = data;
        m_view->Refresh(data->ItemID, data->CurCount, data->MaxCount);
        auto camera = KXGUI::KXGUITools::UICamera;
        Vec3 position = Transform()->ToLocal(camera->ScreenToWorld(Vec3(data->ScreenPos, 1)));
        // The tool tip extends this far from its position. It must not leave the screen.
        constexpr float widthToTheLeft = 332, heightBelow = 126;
        m_view->SetX(std::max(position.x, Transform()->Rect().x + widthToTheLeft));
        m_view->SetY(std::max(position.y, Transform()->Rect().y + heightBelow));
    }
    void OnOpenedWhileOpen(const Value& param) override { OnShow(param); }
    // The icon closes this window when it is released. If it disappears before that, the window closes
    // itself.
    void Update() override {
        if (!IsShown() || !m_data) return;
        auto& icon = m_data->Icon;
        if (!icon || !icon->gameObject()->IsActive() || !icon->LogicHandler()->IsShown()) CloseFrame();
    }

    std::shared_ptr<const ToolTipsData> m_data;
    Weak<ToolTipsView> m_view = Make<ToolTipsView>("Tips_BG");
};
REGISTER_WINDOW(ToolTipsUILogic, "UI_ToolTips.prefab")

}  // namespace
}  // namespace QuarinGame
