#pragma once
#include <string>
#include <vector>

#include "ui/windows/GameUIEffect.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

// A window with tabs; the first one is chosen when it is shown. A class that has more to do when it is shown
// or hidden calls the one here, too.
class BasePageUILogic : public EngineCore::UILogicBase {
protected:
    explicit BasePageUILogic(const std::vector<std::string>& pageBtnName = {"btnTotal", "btnNotGet"},
                             const std::string& pageStr = "Panel_down:leftBtn:");

    void OnShow(const EngineCore::Value& param) override;
    void OnHide() override;
    virtual void OnPageChangeClick(int tab) { m_pages[tab].effect->SetVisible(true); }
    virtual void OnPageChangeCanel(int tab) { m_pages[tab].effect->SetVisible(false); }

    struct Page {
        EngineCore::Weak<EngineCore::GameToggleButton> button;
        EngineCore::Weak<GameUIEffect> effect;  // where it glows while it is chosen
    };
    std::vector<Page> m_pages;
    int m_CurrntIndex = -1;  // none

private:
    void OnChanged(int tab, bool checked);
};

// The chosen tab slides out, and has an arrow and a brighter text.
class BasePageTweenUILogic : public BasePageUILogic {
protected:
    explicit BasePageTweenUILogic(const std::vector<std::string>& pageBtnName = {"btnTotal", "btnNotGet"},
                                  const std::string& pageStr = "Panel_down:leftBtn:");

    void OnPageChangeClick(int tab) override;
    void OnPageChangeCanel(int tab) override;

private:
    void Mark(int tab, bool chosen);

    struct Extras {
        EngineCore::Weak<KXGUI::TweenPosition> slide;
        EngineCore::Weak<EngineCore::GameImage> arrow;
        EngineCore::Weak<EngineCore::GameLabel> label;
    };
    std::vector<Extras> m_extras;
};

}  // namespace QuarinGame
