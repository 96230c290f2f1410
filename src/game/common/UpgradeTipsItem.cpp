#include "game/common/UpgradeTipsItem.h"

#include "client/services/LocalizeModule.h"
#include "events/game/GameEntryEvents.h"

namespace QuarinGame {

void UpgradeTipsItem::OnInit() {
    m_effect->SetEffectPrefabName("UI_shibai_zengqiang.prefab");
    m_btn->AddClickCallBack(Platform::Bind(this, [this] {
        m_act(m_link_ui_name);
        GameEvents::UIEvents::UI_GameEntry_Event::OnOpenPanel(m_link_ui_name);
    }));
}
void UpgradeTipsItem::Refresh(const std::string& icon, const std::string& txt, const std::string& ui_name,
                              const SafeAction<const std::string&>& act) {
    m_icon->SetSprite(icon);
    m_text->SetText(LocalizeModule::GetString(txt));
    m_link_ui_name = ui_name;
    if (act) m_act = act;
}

}  // namespace QuarinGame
