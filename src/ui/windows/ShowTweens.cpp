#include "ui/windows/ShowTweens.h"

#include <algorithm>

#include "ui/toolkit/UITweener.h"

namespace EngineCore {

using KXGUI::TweenStyle;

static float Play(const Platform::SceneObject& object, TweenStyle style, TweenStyle opposite) {
    auto tweens = object.GetAllBelow<KXGUI::UITweener>();
    for (auto& tween : tweens) {
        if (tween->style != style && tween->style != opposite) continue;
        tween->SetEnabled(false);
        // What was hidden goes back to where it stands while it is shown.
        if (tween->style == TweenStyle::OnHide && style == TweenStyle::OnShow) tween->ResetToBeginning();
    }
    float seconds = 0;
    for (auto& tween : tweens) {
        if (tween->style != style || !tween->Owner()->IsActive()) continue;
        tween->ResetAndPlayForward();
        seconds = std::max(seconds, tween->RunTime());
    }
    return seconds;
}

float PlayShowTweens(const Platform::SceneObject& object) {
    return Play(object, TweenStyle::OnShow, TweenStyle::OnHide);
}
float PlayHideTweens(const Platform::SceneObject& object) {
    return Play(object, TweenStyle::OnHide, TweenStyle::OnShow);
}

}  // namespace EngineCore
