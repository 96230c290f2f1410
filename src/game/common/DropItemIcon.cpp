#include "game/common/DropItemIcon.h"

#include "config/tables/PropTables.h"
#include "events/UIEvent.h"
#include "game/common/ToolTip.h"
#include "ui/toolkit/Helpers.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using Platform::Bind;

void DropItemIcon::OnInit() {
    m_icon->AddPressDownCallBack(Bind<&DropItemIcon::PressDown>(this));
    m_icon->AddPressUpCallBack(Bind(this, [] { UIEvent::HideUIEvent(UIDefine::UI_TOOL_TIPS); }));
}
void DropItemIcon::InitSprite(const std::string& sprite, int32_t num, int64_t item_id) {
    m_icon->SetSprite(sprite);
    m_item_id = item_id;
    m_num = num;
    m_num_root->SetVisible(num != 0);
    m_num_txt->SetText(num);
}
void DropItemIcon::PressDown() {
    auto* prop = ConfProp::Get(m_item_id);
    if (!prop) return;
    // The tool tip appears to the left of the icon. It has a line for each way to get the prop ("address").
    // With more lines it is taller, so it is placed higher.
    Vec2 offset(-140, 10 * static_cast<float>(prop->address.size()));
    Vec2 iconPosition(KXGUI::KXGUITools::UICamera->WorldToScreen(Position()));
    auto data = std::make_shared<ToolTipsData>(ToolTipsData{
        .ItemID = m_item_id, .CurCount = m_num, .ScreenPos = iconPosition + offset, .Icon = this});
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_TOOL_TIPS, .Param = data});
}

// OutPutData is the id and the count of a prop.
void ShowDrops(const Weak<GameUIContainer>& grid, const std::vector<OutPutData>& props) {
    grid->EnsureSize<DropItemIcon>(static_cast<int>(props.size()));
    for (size_t i = 0; i < props.size(); ++i) {
        auto [id, count] = props[i];
        auto cell = grid->GetChild<DropItemIcon>(static_cast<int>(i));
        auto* prop = ConfProp::Get(id);
        if (prop) cell->InitSprite(prop->icon, count, id);
        cell->SetVisible(prop != nullptr);
    }
}
void ShowDrops(const Weak<GameUIContainer>& grid, const std::vector<int64_t>& props) {
    std::vector<OutPutData> propsWithoutCount;
    for (auto id : props) propsWithoutCount.push_back({id, 0});
    ShowDrops(grid, propsWithoutCount);
}

}  // namespace QuarinGame
