#include "game/sidegames/eventgame/EventGameScoreBar.h"

#include "config/tables/CityTables.h"
#include "game/sidegames/eventgame/EventGameManager.h"

namespace QuarinGame {

static const ConfEvent* CurrentEvent() { return ConfEvent::Get(EventGameManager::Instance().Event_id); }

float EventGameScoreBar::ToShare(int32_t score) const {
    auto* event = CurrentEvent();
    return event && event->perfectMark > 0
               ? static_cast<float>(score) / static_cast<float>(event->perfectMark)
               : 0;
}
void EventGameScoreBar::Show(int32_t score) {
    auto* event = CurrentEvent();
    if (auto* kind = event ? ConfEventAttribute::Get(event->type) : nullptr)
        m_type_icon->SetSprite(kind->icon);
    m_full_score_num->SetText("/" + std::to_string(event ? event->perfectMark : 0));
    m_cur_score_num->SetText(score);
    m_score_progress->SetValue(ToShare(score));
}
void EventGameScoreBar::Animate(int32_t from, int32_t to, float seconds) {
    Show(from);
    KXGUI::TweenText::Begin(m_cur_score_num->gameObject(), seconds, 0.1f, static_cast<float>(from),
                            static_cast<float>(to));
    KXGUI::TweenProgressBarValue::Begin(m_score_progress->gameObject(), seconds, ToShare(from), ToShare(to));
}

}  // namespace QuarinGame
