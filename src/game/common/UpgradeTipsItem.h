#pragma once
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/GameUIEffect.h"

namespace QuarinGame {

// After a lost game: a hint on what the player can upgrade, with a button that opens the tab for it.
class UpgradeTipsItem final : public EngineCore::GameUIComponent {
public:
    // txt: a language key. ui_name: the window of the tab. act: called with ui_name before the tab opens. An
    // empty act keeps the previous one.
    void Refresh(const std::string& icon, const std::string& txt, const std::string& ui_name,
                 const SafeAction<const std::string&>& act = {});

private:
    void OnInit() override;

    EngineCore::Weak<EngineCore::GameImage> m_icon = Make<EngineCore::GameImage>("Background"),
                                            m_btn = Make<EngineCore::GameImage>("Image");
    EngineCore::Weak<EngineCore::GameLabel> m_text = Make<EngineCore::GameLabel>("Text");
    EngineCore::Weak<GameUIEffect> m_effect = Make<GameUIEffect>("UI_shibai_zengqiang");
    std::string m_link_ui_name;
    SafeAction<const std::string&> m_act;
};

}  // namespace QuarinGame
