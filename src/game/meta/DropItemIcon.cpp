#include "game/meta/DropItemIcon.h"

#include "config/tables/PropTables.h"
#include "events/UIEvent.h"
#include "ui/toolkit/Helpers.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using Platform::Bind;

void DropItemIcon::OnInit() {
    m_icon->AddPressDownCallBack(Bind<&DropItemIcon::PressDown>(this));
    m_icon->AddPressUpCallBack(
        Bind(this, [](const Weak<SceneObject>&) { UIEvent::HideUIEvent(UIDefine::UI_TOOL_TIPS); }));
}
void DropItemIcon::InitSprite(const std::string& sprite, int32_t num, int64_t item_id) {
    m_icon->SetSprite(sprite);
    m_item_id = item_id;
    m_num = num;
    m_num_root->SetVisible(num != 0);
    m_num_txt->SetText(num);
}
void DropItemIcon::PressDown(const Weak<SceneObject>&) {
    auto* prop = ConfProp::Get(m_item_id);
    if (!prop) return;
    Vec2 screen(KXGUI::KXGUITools::UICamera->WorldToScreen(Position()));
    auto data = std::make_shared<ToolTipsData>(ToolTipsData{
        m_item_id, m_num, 0, screen - Vec2(140, -10 * static_cast<float>(prop->address.size()))});
    UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_TOOL_TIPS, .Param = data});
}

}  // namespace QuarinGame
