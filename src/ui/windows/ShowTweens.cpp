#include "ui/windows/ShowTweens.h"

#include <algorithm>

namespace EngineCore {

using KXGUI::TweenStyle;

void ShowTweens::Collect(const Platform::SceneObject& object) {
    m_onShow.clear();
    m_onHide.clear();
    for (auto& tween : object.GetAllBelow<KXGUI::UITweener>()) {
        if (tween->style != TweenStyle::OnShow && tween->style != TweenStyle::OnHide) continue;
        (tween->style == TweenStyle::OnShow ? m_onShow : m_onHide).push_back(tween);
    }
}

float ShowTweens::Play(const Tweens& tweens) {
    float seconds = 0;
    for (auto& tween : tweens) {
        if (!tween) continue;
        tween->SetEnabled(false);
        if (!tween->Owner()->IsActive()) continue;
        tween->ResetAndPlayForward();
        seconds = std::max(seconds, tween->RunTime());
    }
    return seconds;
}

float ShowTweens::PlayShow() {
    // What was hidden goes back to where it stands while it is shown.
    for (auto& tween : m_onHide) {
        if (!tween) continue;
        tween->SetEnabled(false);
        tween->ResetToBeginning();
    }
    return Play(m_onShow);
}

float ShowTweens::PlayHide() {
    for (auto& tween : m_onShow)
        if (tween) tween->SetEnabled(false);
    return Play(m_onHide);
}

}  // namespace EngineCore
