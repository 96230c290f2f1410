#include "client/services/BasePageUILogic.h"

#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"

namespace QuarinGame {

using namespace EngineCore;

BasePageUILogic::BasePageUILogic(const std::vector<std::string>& pageBtnName, const std::string& pageStr) {
    for (auto& name : pageBtnName) {
        auto id = pageStr + name;
        int tab = static_cast<int>(m_pages.size());
        auto& page =
            m_pages.emplace_back(Page{Make<GameToggleButton>(id), Make<GameUIEffect>(id + ":UI_haoyou")});
        page.effect->SetEffectPrefabName("UI_haoyou.prefab");
        page.effect->SetVisible(false);
        page.button->AddChangeCallBack(
            Platform::Bind(this, [this, tab](bool checked) { OnChanged(tab, checked); }));
    }
}

void BasePageUILogic::OnChanged(int tab, bool checked) {
    if (!checked) return OnPageChangeCanel(tab);
    if (tab == m_CurrntIndex) return;
    if (m_CurrntIndex != -1)
        EngineCoreEvents::AudioEvents::PlayEffectAudio(EngineCommonAudioKey::table_change, {});
    m_CurrntIndex = tab;
    OnPageChangeClick(tab);
}

void BasePageUILogic::OnShow(const Value&) {
    auto& [first, effect] = m_pages[0];
    if (first->Checked()) {
        m_CurrntIndex = 0;
        effect->SetVisible(true);
    } else {
        first->SetChecked(true);
    }
}
void BasePageUILogic::OnHide() {
    m_CurrntIndex = -1;
    for (auto& page : m_pages) page.effect->SetVisible(false);
}

constexpr Colour destColor, oriColor{173 / 255.0f, 226 / 255.0f, 1, 1};

BasePageTweenUILogic::BasePageTweenUILogic(const std::vector<std::string>& pageBtnName,
                                           const std::string& pageStr)
    : BasePageUILogic(pageBtnName, pageStr) {
    for (auto& page : m_pages) {
        auto& extras = m_extras.emplace_back(Extras{page.button->GetComponent<KXGUI::TweenPosition>(),
                                                    page.button->Make<GameImage>("Background:Arrow"),
                                                    page.button->Make<GameLabel>("Label")});
        extras.arrow->SetVisible(false);
        extras.label->SetColor(destColor);
    }
}

void BasePageTweenUILogic::Mark(int tab, bool chosen) {
    auto& extras = m_extras[tab];
    extras.slide->Play(chosen);
    extras.arrow->SetVisible(chosen);
    extras.label->SetColor(chosen ? destColor : oriColor);
}
void BasePageTweenUILogic::OnPageChangeClick(int tab) {
    BasePageUILogic::OnPageChangeClick(tab);
    Mark(tab, true);
}
void BasePageTweenUILogic::OnPageChangeCanel(int tab) {
    BasePageUILogic::OnPageChangeCanel(tab);
    Mark(tab, false);
}

}  // namespace QuarinGame
