#include <algorithm>

#include "client/services/LocalizeModule.h"
#include "config/tables/PropTables.h"
#include "events/UIEvent.h"
#include "game/meta/DropItemIcon.h"
#include "platform/canvas/ScreenPoints.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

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

namespace {

class AddressItemView final : public GameUIComponent {
public:
    void Refresh(const std::string& address) { m_address_txt->SetText(LocalizeModule::GetString(address)); }

private:
    Weak<GameLabel> m_address_txt = Make<GameLabel>("Text");
};

class ToolTipsUILogic final : public UILogicBase {
    void OnShow(const Value& param) override {
        auto data = param.Shared<ToolTipsData>();
        auto* prop = data ? ConfProp::Get(data->ItemID) : nullptr;
        if (!prop) return;
        m_tool_name->SetText(LocalizeModule::GetString(prop->name));
        m_icon->SetSprite(prop->icon);
        m_descs->SetText(LocalizeModule::GetString(prop->description));
        auto count = std::to_string(data->CurCount);
        if (data->MaxCount)
            m_num->SetText(count + " / " + std::to_string(data->MaxCount));
        else
            m_num->SetText(data->CurCount ? count : "");
        m_num->SetColor(data->CurCount < data->MaxCount ? Platform::Colour{1, 0.3f, 0.2f, 1}
                                                        : Platform::Colour{});

        auto addresses = prop->address;
        std::erase(addresses, "");
        auto rows = static_cast<int>(addresses.size());
        m_address_grid->EnsureSize<AddressItemView>(rows);
        for (int i = 0; i < rows; ++i) m_address_grid->GetChild<AddressItemView>(i)->Refresh(addresses[i]);
        constexpr float withoutRows = 145, row = 25;
        m_bg->Widget()->SetSizeDelta(
            {m_bg->Widget()->Size().x, withoutRows + row * static_cast<float>(rows)});

        auto camera = KXGUI::KXGUITools::UICamera;
        Vec3 place = Transform()->ToLocal(camera->ScreenToWorld(Vec3(data->ScreenPos, 1)));
        m_view->SetX(place.x);
        m_view->SetY(place.y);
    }

    Weak<GameUIComponent> m_view = Make<GameUIComponent>("Tips_BG");
    Weak<GameImage> m_bg = Make<GameImage>("Tips_BG:BG"),
                    m_icon = Make<GameImage>("Tips_BG:BG:Image_icon:Icon");
    Weak<GameLabel> m_tool_name = Make<GameLabel>("Text_name"), m_num = Make<GameLabel>("Text_number"),
                    m_descs = Make<GameLabel>("Text_detail");
    Weak<GameUIContainer> m_address_grid = Make<GameUIContainer>("grid");
};
REGISTER_WINDOW(ToolTipsUILogic, "UI_ToolTips.prefab")

}  // namespace
}  // namespace QuarinGame
