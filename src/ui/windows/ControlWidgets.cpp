#include "ui/windows/ControlWidgets.h"

#include <cmath>

namespace EngineCore {

GameSliderButton::GameSliderButton() { AddChangeCallBack(Platform::Bind<&GameSliderButton::Slide>(this)); }
void GameSliderButton::Slide(bool on) {
    for (auto& tween : GetComponents<KXGUI::UITweener>()) tween->Play(on != m_isOnWhileInit);
}

void GameProgressBar::SetValue(float value) { bar->SetValue(std::isnan(value) ? 0 : value); }

}  // namespace EngineCore
