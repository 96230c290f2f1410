#pragma once
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/GameUIEffect.h"

namespace QuarinGame {

// A hint on what to improve, with a button that opens the matching tab.
class UpgradeTipsItem final : public EngineCore::GameUIComponent {
public:
    // txt is a language key. The action gets the window's name before its tab opens; an empty action keeps
    // the one that was set before.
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
