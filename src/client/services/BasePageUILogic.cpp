#include "client/services/BasePageUILogic.h"

#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"

namespace QuarinGame {

using namespace EngineCore;

BasePageUILogic::BasePageUILogic(const std::vector<std::string>& tabNames, const std::string& parentPath) {
    for (auto& name : tabNames) {
        auto path = parentPath + name;
        int tab = static_cast<int>(m_pageBtn.size());
        m_pageBtn.emplace_back(Make<GameToggleButton>(path))
            ->AddChangeCallBack(Platform::Bind(this, [this, tab](bool checked) { OnChanged(tab, checked); }));
        auto& glow = m_pageEffect.emplace_back(Make<GameUIEffect>(path + ":UI_haoyou"));
        glow->SetEffectPrefabName("UI_haoyou.prefab");
        glow->SetVisible(false);
    }
}

void BasePageUILogic::OnChanged(int tab, bool checked) {
    if (!checked) return OnPageChangeCanel(tab);
    if (tab == m_CurrntIndex) return;
    if (m_CurrntIndex != -1)  // The selection when the window opens makes no sound.
        EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::table_change, {});
    m_CurrntIndex = tab;
    OnPageChangeClick(tab);
}

void BasePageUILogic::OnShow(const Value&) {
    bool isStillChecked = m_pageBtn[0]->Checked();  // from the last time that the window was open
    if (isStillChecked) {
        // SetChecked(true) would change nothing, so OnChanged() wouldn't be called. Select the tab here.
        m_CurrntIndex = 0;
        m_pageEffect[0]->SetVisible(true);  // the glow
    } else {
        m_pageBtn[0]->SetChecked(true);  // calls OnChanged(), which selects the tab
    }
}
void BasePageUILogic::OnHide() {
    m_CurrntIndex = -1;
    for (auto& glow : m_pageEffect) glow->SetVisible(false);
}

constexpr Colour selectedTextColour /*white*/, deselectedTextColour{173 / 255.0f, 226 / 255.0f, 1, 1};

BasePageTweenUILogic::BasePageTweenUILogic(const std::vector<std::string>& tabNames,
                                           const std::string& parentPath)
    : BasePageUILogic(tabNames, parentPath) {
    for (auto& button : m_pageBtn) {
        m_Tween.push_back(button->GetComponent<KXGUI::TweenPosition>());
        m_Arrow_img.emplace_back(button->Make<GameImage>("Background:Arrow"))->SetVisible(false);
        // All tabs start with this colour. Each gets the other one when it is deselected for the first time.
        m_PageTog_lab.emplace_back(button->Make<GameLabel>("Label"))->SetColor(selectedTextColour);
    }
}

void BasePageTweenUILogic::ShowSelected(int tab, bool isSelected) {
    m_Tween[tab]->Play(/*forward=*/isSelected);
    m_Arrow_img[tab]->SetVisible(isSelected);
    m_PageTog_lab[tab]->SetColor(isSelected ? selectedTextColour : deselectedTextColour);
}
void BasePageTweenUILogic::OnPageChangeClick(int tab) {
    BasePageUILogic::OnPageChangeClick(tab);
    ShowSelected(tab, true);
}
void BasePageTweenUILogic::OnPageChangeCanel(int tab) {
    BasePageUILogic::OnPageChangeCanel(tab);
    ShowSelected(tab, false);
}

}  // namespace QuarinGame
