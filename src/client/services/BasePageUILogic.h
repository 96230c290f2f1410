#pragma once
#include <string>
#include <vector>

#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

// Window with tabs, which the names below call pages. When it opens, OnShow selects the first tab.
// Classes that override OnShow or OnHide must call the base implementation.
class BasePageUILogic : public EngineCore::UILogicBase {
protected:
    // Each tab is the widget with the path parentPath + name.
    explicit BasePageUILogic(const std::vector<std::string>& tabNames = {"btnTotal", "btnNotGet"},
                             const std::string& parentPath = "Panel_down:leftBtn:");

    void OnShow(const EngineCore::Value& param) override;
    void OnHide() override;
    // Called when a tab has been selected (Click) or deselected (Canel). Exception: if the first tab's button
    // is still checked from the last time that the window was open, OnShow selects the tab without a call.
    virtual void OnPageChangeClick(int tab) { m_pageEffect[tab]->SetVisible(true); }
    virtual void OnPageChangeCanel(int tab) { m_pageEffect[tab]->SetVisible(false); }

    int m_CurrntIndex = -1;  // the selected tab; -1 while the window is closed
    std::vector<EngineCore::Weak<EngineCore::GameToggleButton>> m_pageBtn;
    std::vector<EngineCore::Weak<GameUIEffect>> m_pageEffect;  // each tab's glow, visible if selected

private:
    void OnChanged(int tab, bool checked);
};

// Window with tabs of which the selected one slides out, and has an arrow and brighter text.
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
