#include "game/common/CustomDragMoveByCurve.h"

#include <algorithm>
#include <cmath>

#include "client/services/GameCustomAudioKey.h"
#include "events/AudioEvents.h"
#include "events/game/EnterEvents.h"
#include "game/common/PictureWidgets.h"
#include "platform/Clock.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using GameEvents::UIEvents::UI_Select_Police_Event::OnIndexChosen;

// A carousel of cards on a curved path. The "time" of a card is its position on the path, as in an animation
// along it. m_cur_time is the time of the first card, and m_middle_time that of the path's centre. Each card
// is m_dt_between_2_card behind the one before it. Cards are also called items, avatars or police in names.

void UI_MoveByCurve::VisitFields(FieldVisitor& fields) {
    fields("m_begin_move_tf", m_begin_move_tf);
    fields("m_end_move_tf", m_end_move_tf);
    fields("m_begin_rotate_tf", m_begin_rotate_tf);
    fields("m_end_rotate_tf", m_end_rotate_tf);
    fields("m_H_curve", m_H_curve);
    fields("m_V_curve", m_V_curve);
    fields("m_scale_curve", m_scale_curve);
    fields("m_rotate_curve", m_rotate_curve);
    fields("m_dt_between_2_card", m_dt_between_2_card);
    fields("m_middle_time_factor", m_middle_time_factor);  // m_middle_time as a share of the path's duration
    fields("first_selected_idx", first_selected_idx);      // the initial m_first_selected_idx
}
REGISTER_COMPONENT(UI_MoveByCurve)

void CustomDragMoveByCurve::SetCards(std::vector<Weak<GameUIComponent>> cards) {
    m_avatar_items = std::move(cards);
    Layout();
}

void CustomDragMoveByCurve::OnShow(const Value&) {
    Refresh();
    AddDragCallBack(
        Bind(this, [this](const Weak<SceneObject>&, const Vec2& delta, const Vec2&) { OnDrag(delta); }));
    AddDragStartCallBack(
        Bind(this, [this](const Weak<SceneObject>&, const Vec2& position) { OnDragStart(position); }));
    AddDragEndCallBack(
        Bind(this, [this](const Weak<SceneObject>&, const Vec2& position) { OnDragEnd(position); }));
    // Raised when the player presses the carousel: with -1, then with the index of the pressed card, if any.
    WhileShown(OnIndexChosen, Bind<&CustomDragMoveByCurve::OnCardClicked>(this));
}
void CustomDragMoveByCurve::OnHide() {
    RemoveDragCallBack();
    RemoveDragStartCallBack();
    RemoveDragEndCallBack();
}

void CustomDragMoveByCurve::Refresh() {
    // Centres the start card. Only the tutorial sets first_delta_pos, a time, as an offset.
    m_cur_time = CurTimeToCentre(m_first_selected_idx) + first_delta_pos;
    m_cur_selectd_police_idx = m_first_selected_idx;
    Layout();
}
void CustomDragMoveByCurve::SetSelected_Item_Index(int32_t index) {
    if (std::exchange(m_first_selected_idx, index) != index) Refresh();
}

Vec3 CustomDragMoveByCurve::GetCurveWorldPos(float time) const {
    auto begin = m_path->m_begin_move_tf->GetTransform(), end = m_path->m_end_move_tf->GetTransform();
    auto valueOf = [time](const Curve& curve) { return curve.At(std::clamp(time, 0.f, curve.EndTime())); };
    Vec3 from = begin->Position(), to = end->Position();
    return {std::lerp(from.x, to.x, valueOf(m_path->m_H_curve)),
            std::lerp(from.y, to.y, valueOf(m_path->m_V_curve)), from.z};
}

void CustomDragMoveByCurve::Layout() {
    constexpr float m_min_scale = 0.3f, m_max_scale = 1;
    // Blur radius in texels of the picture. 27 texels are about 4.5 pixels on the screen.
    constexpr float sharpRadius = 0.01f, blurredRadius = 27;
    for (size_t i = 0; i < m_avatar_items.size(); ++i) {
        auto& card = m_avatar_items[i];
        float time = m_cur_time - static_cast<float>(i) * m_path->m_dt_between_2_card;
        card->SetPosition(GetCurveWorldPos(time));
        float scale =
            std::lerp(m_min_scale, m_max_scale, std::clamp(m_path->m_scale_curve.At(time), 0.f, 1.f));
        card->SetScale({scale, scale, 1});
        if (m_path->m_begin_rotate_tf && m_path->m_end_rotate_tf)
            card->gameObject()->GetTransform()->SetRotation(glm::slerp(
                m_path->m_begin_rotate_tf->GetTransform()->Rotation(),
                m_path->m_end_rotate_tf->GetTransform()->Rotation(), m_path->m_rotate_curve.At(time)));
        bool isInTheMiddle = std::abs(time - m_middle_time) < m_path->m_dt_between_2_card / 2;
        if (auto* picture = dynamic_cast<BlurGrayTexture*>(card.Get()))
            picture->SetBlur(isInTheMiddle ? sharpRadius : blurredRadius);
    }
    // Each card is moved to the end of the drawing order in turn, so that the first card is drawn on top.
    for (size_t i = m_avatar_items.size(); i--;)
        m_avatar_items[i]->gameObject()->SetSiblingIndex(static_cast<int>(m_avatar_items.size()));
}

void CustomDragMoveByCurve::OnDrag(const Vec2& delta) {
    constexpr float ignoredPixels = 2;
    // The cards don't follow the finger: its last movement, `delta`, only sets their speed. This is
    // |delta| / dragging_s + dragging_d, in units of m_cur_time per second.
    constexpr float dragging_s = 200, dragging_d = 0.05f;
    if (m_avatar_items.empty() || std::abs(delta.x) <= ignoredPixels) return;
    float step = Clock::Delta() * (std::abs(delta.x) / dragging_s + dragging_d);
    // Stop when the first or the last card is in the centre.
    auto lastCard = static_cast<int32_t>(m_avatar_items.size()) - 1;
    float minTime = CurTimeToCentre(0), maxTime = CurTimeToCentre(lastCard);
    if (delta.x < 0 && m_cur_time < maxTime) m_cur_time += step;
    if (delta.x > 0 && m_cur_time > minTime) m_cur_time -= step;
    Layout();
}

void CustomDragMoveByCurve::OnDragStart(const Vec2& position) {
    m_drag_pos_x = position.x;
    m_drag_time = Clock::UnscaledTime();
    m_tween.Kill();
    EngineCoreEvents::AudioEvents::PlayEffectAudio(GameCustomAudioKey::file_page, {});
    Moving();  // tells the window that the cards start to move
}

void CustomDragMoveByCurve::OnDragEnd(const Vec2& position) {
    if (m_avatar_items.empty()) return;
    // After a slow drag, the card that is nearest to the centre is selected. A fast drag goes further: by one
    // more card for each 220 pixels in 0.12 s, the unit of `speed`.
    constexpr double C_FAST_DRAG_TIME = 0.12;
    constexpr float C_FAST_DRAG_DIS = 220;
    auto lastCard = static_cast<int32_t>(m_avatar_items.size()) - 1;
    float distance = m_drag_pos_x - position.x;  // positive: to the left, towards higher indices
    auto seconds = std::max(Clock::UnscaledTime() - m_drag_time, 0.001);
    auto speed = static_cast<float>(C_FAST_DRAG_TIME / seconds) * std::abs(distance) / C_FAST_DRAG_DIS;
    // Halfway between two cards, the lower index wins.
    auto nearest =
        static_cast<int32_t>(std::ceil((m_cur_time - m_middle_time) / m_path->m_dt_between_2_card - 0.5f));
    auto extraCards = static_cast<int32_t>(std::min(speed, static_cast<float>(lastCard)));
    // The faster the drag, the further the cards glide, so the glide takes longer.
    GlideTo(std::clamp(nearest + (distance > 0 ? extraCards : -extraCards), 0, lastCard),
            /*durationFactor=*/std::sqrt(speed));
}

void CustomDragMoveByCurve::OnCardClicked(int32_t index) {
    m_tween.Kill();  // An invalid index, such as -1, only stops the cards.
    if (index < 0 || index >= static_cast<int32_t>(m_avatar_items.size())) return;
    Moving();
    GlideTo(index, /*durationFactor=*/1);
}

void CustomDragMoveByCurve::GlideTo(int32_t card, float durationFactor) {
    constexpr float standardDuration = 0.4f;  // in seconds
    m_cur_selectd_police_idx = card;
    m_tween = ValueTween::Number(m_cur_time, CurTimeToCentre(card), standardDuration * durationFactor,
                                 Bind(this, [this](float time) {
                                     m_cur_time = time;
                                     Layout();
                                 }));
    m_tween.OnComplete(Bind(this, [this] { MoveStopped(m_cur_selectd_police_idx); }));
}

}  // namespace QuarinGame
