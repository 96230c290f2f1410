#pragma once
#include "ui/windows/ControlWidgets.h"

namespace QuarinGame {

// The bar at the top of an incident: an icon for its type, the score so far and the full score.
class EventGameScoreBar final : public EngineCore::GameUIComponent {
public:
    void Show(int32_t score);
    void Animate(int32_t from, int32_t to, float seconds);
    EngineCore::Weak<EngineCore::GameProgressBar> Bar() const { return m_score_progress; }

private:
    float ToShare(int32_t score) const;  // divides the score by the full score

    EngineCore::Weak<EngineCore::GameImage> m_type_icon = Make<EngineCore::GameImage>("Image");
    EngineCore::Weak<EngineCore::GameLabel> m_cur_score_num = Make<EngineCore::GameLabel>("Text (1)"),
                                            m_full_score_num = Make<EngineCore::GameLabel>("Text (2)");
    EngineCore::Weak<EngineCore::GameProgressBar> m_score_progress =
        Make<EngineCore::GameProgressBar>("Slider");
};

}  // namespace QuarinGame
