#pragma once
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/SpecialWidgets.h"

namespace QuarinGame {

using EngineCore::Weak;

// A card in the list of activities. Its x position is that of its left edge.
class ActivityComponent final : public EngineCore::GameUIComponent {
public:
    static constexpr float width = 240;

    void SetData(const ActivityBaseInfo& activity, int index);
    // Prepares PlayTween(): sets where it moves the card, and in how many seconds. `next` is the index of the
    // card that moves after this one, or -1.
    void SetTarget(float x, float duration, int next);
    int NextIndex() const { return m_nextIndex; }
    // Moves the card. After the given time, raises OnTweenFinish, even if the card is still moving.
    void PlayTween(float secondsUntilEvent);
    void FadeOut();  // for the chosen card; also enlarges it, and then raises OnChooseFinish

private:
    void OnInit() override;

    void RaiseTweenFinish();

    int m_Index = -1, m_nextIndex = -1;
    float m_target = 0, m_duration = 0;
    Weak<KXGUI::TweenPosition> m_tween = gameObject()->Get<KXGUI::TweenPosition>();
    Weak<KXGUI::TweenScale> m_tweenScale = gameObject()->Get<KXGUI::TweenScale>();
    Weak<KXGUI::TweenAlpha> m_tweenAlpha = gameObject()->Get<KXGUI::TweenAlpha>();
    Weak<EngineCore::GameTexture> m_icon_img = Make<EngineCore::GameTexture>("picture");
    Weak<EngineCore::GameLabel> m_desc_lab = Make<EngineCore::GameLabel>("Text");
    Weak<EngineCore::GameImage> m_tips_img = Make<EngineCore::GameImage>("Image");
};

}  // namespace QuarinGame
