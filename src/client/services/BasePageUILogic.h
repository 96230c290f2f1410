#pragma once
#include <string>
#include <vector>

#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

// Window with tabs. The first tab is selected each time the window opens. Classes that override OnShow or
// OnHide must call the base implementation.
class BasePageUILogic : public EngineCore::UILogicBase {
protected:
    // Takes the names of the tabs' widgets, and the path before these names.
    explicit BasePageUILogic(const std::vector<std::string>& tabNames = {"btnTotal", "btnNotGet"},
                             const std::string& parentPath = "Panel_down:leftBtn:");

    void OnShow(const EngineCore::Value& param) override;
    void OnHide() override;
    virtual void OnPageChangeClick(int tab) { m_pageEffect[tab]->SetVisible(true); }   // the tab was selected
    virtual void OnPageChangeCanel(int tab) { m_pageEffect[tab]->SetVisible(false); }  // and deselected

    int m_CurrntIndex = -1;  // -1: no tab is selected
    std::vector<EngineCore::Weak<EngineCore::GameToggleButton>> m_pageBtn;
    std::vector<EngineCore::Weak<GameUIEffect>> m_pageEffect;  // glow of the selected tab

private:
    void OnChanged(int tab, bool checked);
};

// The selected tab slides out, and has an arrow and brighter text.
class BasePageTweenUILogic : public BasePageUILogic {
protected:
    explicit BasePageTweenUILogic(const std::vector<std::string>& tabNames = {"btnTotal", "btnNotGet"},
                                  const std::string& parentPath = "Panel_down:leftBtn:");

    void OnPageChangeClick(int tab) override;
    void OnPageChangeCanel(int tab) override;

private:
    void ShowSelected(int tab, bool isSelected);

    std::vector<EngineCore::Weak<KXGUI::TweenPosition>> m_Tween;
    std::vector<EngineCore::Weak<EngineCore::GameImage>> m_Arrow_img;
    std::vector<EngineCore::Weak<EngineCore::GameLabel>> m_PageTog_lab;
};

}  // namespace QuarinGame
