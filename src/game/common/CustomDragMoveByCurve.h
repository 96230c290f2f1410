#pragma once
#include <vector>

#include "platform/Curve.h"
#include "platform/ValueTween.h"
#include "ui/windows/GameUIComponent.h"

namespace QuarinGame {

// Settings of a carousel, whose cards follow each other along a path, the first card ahead. The "time" of a
// card tells how far along the path it is. Curves map the time to the card's position, size and rotation.
class UI_MoveByCurve final : public Platform::Component {
public:
    // Markers: objects with the position and the rotation at the begin and at the end of the path.
    Platform::Weak<Platform::SceneObject> m_begin_move_tf, m_end_move_tf, m_begin_rotate_tf, m_end_rotate_tf;
    Platform::Curve m_H_curve, m_V_curve;  // share of the distance between the markers, in x and y
    Platform::Curve m_scale_curve;         // 0: smallest size, 1: full size
    Platform::Curve m_rotate_curve;        // share of the turn between the markers' rotations
    float m_dt_between_2_card = 0.04f;     // how far each card is behind the one before it, as a time
    float m_middle_time_factor = 0.5f;     // time of the centre, as a share of the curves' duration
    int first_selected_idx = 0;            // the start card: in the centre when the carousel opens

    void VisitFields(Platform::FieldVisitor& fields) override;
};

// Carousel: the player drags a row of cards along a path. After a drag, the cards glide on until one is in
// the centre. Cards are also called items, avatars or police in names.
class CustomDragMoveByCurve final : public EngineCore::GameUIComponent {
public:
    template <class T>
    using Weak = Platform::Weak<T>;

    template <class T>
    void InitCustomItems(const std::vector<Weak<T>>& cards) {
        SetCards({cards.begin(), cards.end()});
    }
    // `action` is called when a card has glided to the centre.
    void RegisterStopAction(const SafeAction<int32_t /*card*/>& action) { MoveStopped = action; }
    // `action` is called when a drag begins, and when a glide to a tapped card begins.
    void RegisterMovingAction(const SafeAction<>& action) { Moving = action; }

    // The card in the centre, or the one that is gliding there.
    int32_t Cur_selectd_police_idx() const { return m_cur_selectd_police_idx; }
    // Puts the start card in the centre, without a glide. Also called when the carousel opens.
    void Refresh();
    void SetSelected_Item_Index(int32_t index);  // sets the start card; if it has changed, calls Refresh()

    // Refresh() adds this to the times of all cards. Only the tutorial sets it, so that the player has to
    // drag the cards back to the centre.
    float first_delta_pos = 0;

private:
    void OnShow(const EngineCore::Value&) override;
    void OnHide() override;
    void SetCards(std::vector<Weak<EngineCore::GameUIComponent>> cards);

    // The first card's time when the given card is in the centre. The first card is then further ahead, so
    // its time is greater than m_middle_time.
    float CurTimeToCentre(int32_t card) const {
        return m_middle_time + static_cast<float>(card) * m_path->m_dt_between_2_card;
    }
    Platform::Vec3 GetCurveWorldPos(float time) const;
    void Layout();  // moves all cards to their positions for m_cur_time

    void OnDrag(const Platform::Vec2& delta);
    void OnDragStart(const Platform::Vec2& position);
    void OnDragEnd(const Platform::Vec2& position);
    void OnCardClicked(int32_t index);
    void GlideTo(int32_t card, float durationFactor);  // 1: the standard duration of a glide

    Weak<UI_MoveByCurve> m_path = GetComponent<UI_MoveByCurve>();
    std::vector<Weak<EngineCore::GameUIComponent>> m_avatar_items;
    SafeAction<int32_t> MoveStopped;  // see RegisterStopAction()
    SafeAction<> Moving;              // see RegisterMovingAction()

    int32_t m_first_selected_idx = m_path->first_selected_idx;  // the start card, see Refresh()
    int32_t m_cur_selectd_police_idx = 0;                       // see Cur_selectd_police_idx()

    // Times on the path: of its centre, and of the first card.
    float m_middle_time = m_path->m_H_curve.EndTime() * m_path->m_middle_time_factor;
    float m_cur_time = m_middle_time;
    Platform::ValueTween m_tween;
    double m_drag_time = 0;  // Clock::UnscaledTime() at the start of the drag
    float m_drag_pos_x = 0;  // where the drag started, in pixels
};

}  // namespace QuarinGame
