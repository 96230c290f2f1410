#include "ui/windows/ShowTweens.h"

#include <algorithm>

#include "ui/toolkit/UITweener.h"

namespace EngineCore {

using KXGUI::UITweener;

static float Play(const Platform::SceneObject& object, UITweener::Style style, UITweener::Style opposite) {
    auto tweens = object.GetAllBelow<KXGUI::UITweener>();
    for (auto& tween : tweens) {
        if (tween->style != style && tween->style != opposite) continue;
        tween->SetEnabled(false);
        // The tweens for hiding may have moved or faded the object: undo that.
        if (tween->style == UITweener::Style::OnHide && style == UITweener::Style::OnShow)
            tween->ResetToBeginning();
    }
    float seconds = 0;
    for (auto& tween : tweens) {
        if (tween->style != style || !tween->Owner()->IsActive()) continue;
        tween->ResetAndPlayForward();
        seconds = std::max(seconds, tween->TotalTime());
    }
    return seconds;
}

float PlayShowTweens(const Platform::SceneObject& object) {
    return Play(object, UITweener::Style::OnShow, UITweener::Style::OnHide);
}
float PlayHideTweens(const Platform::SceneObject& object) {
    return Play(object, UITweener::Style::OnHide, UITweener::Style::OnShow);
}

}  // namespace EngineCore
