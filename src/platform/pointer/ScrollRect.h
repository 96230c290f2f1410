#pragma once
#include "platform/pointer/PointerEvent.h"

namespace Platform {

class Scrollbar;

// Scrolls content that is larger than the visible area, the viewport: by dragging, with the mouse wheel and
// by inertia.
class ScrollRect : public Component,
                   public BeginDragHandler,
                   public DragHandler,
                   public EndDragHandler,
                   public ScrollHandler {
public:
    // What happens when the player drags so far that a gap opens between an edge of the viewport and the
    // content. Unrestricted: the gap stays. Elastic: it closes after the release. Clamped: no gap can open.
    enum class Movement { Unrestricted, Elastic, Clamped };

    Callback<void(const Vec2&)> onChanged;    // gets the normalised position
    bool horizontal = true, vertical = true;  // the directions in which the content can scroll
    bool inertia = true;                      // scrolling continues after the release, ever slower
    Movement movement = Movement::Elastic;
    float elasticity = 0.1f;            // seconds until Elastic has closed a gap
    float speedKeptPerSecond = 0.135f;  // share of the speed that inertia keeps in a second; 0 stops at once
    float sensitivity = 1;              // of the mouse wheel

    Weak<RectTransform> Content() const;
    virtual void SetContent(Weak<SceneObject> content);
    Weak<RectTransform> Viewport() const;  // the visible area; by default the rectangle of this object
    // How far the content is scrolled, 0 to 1: left to right, bottom to top.
    virtual Vec2 NormalizedPosition() const;
    virtual void SetNormalizedPosition(const Vec2& position);
    void StopMovement() { m_velocity = Vec2(0); }
    const Vec2& Velocity() const { return m_velocity; }

    void OnPressThatMayDrag() override { StopMovement(); }
    void OnBeginDrag(const PointerRecord&) override;
    void OnDrag(const PointerRecord&) override;
    void OnEndDrag(const PointerRecord&) override;
    void OnScroll(const PointerRecord&, const Vec2& notches) override;
    void VisitFields(FieldVisitor& fields) override;  // the fields that prefabs store

protected:
    void OnDisable() override;
    void LateUpdate() override;
    // If the content followed the finger fully, a gap of overStretch would open. Returns the smaller gap that
    // Elastic allows. viewSize is the width or height of the viewport.
    virtual float RubberDelta(float overStretch, float viewSize) const;
    Rectangle GetBounds() const;  // of the content, in the viewport's local space
    // How far the content must move back after a movement by delta, to leave no gap.
    Vec2 CalculateOffset(const Vec2& delta = Vec2(0)) const;
    virtual void SetContentAnchoredPosition(Vec2 position);  // only changes the axes that can scroll
    void UpdateScrollbars();

    Weak<SceneObject> m_content, m_viewport;
    Weak<Scrollbar> m_horizontalBar, m_verticalBar;
    Vec2 m_velocity{0};                                     // in canvas units per second
    Vec2 m_contentAtDragStart{0}, m_pointerAtDragStart{0};  // positions at the start of the drag
    Vec2 m_previousPosition{0};                             // of the content, in the previous frame
    PointerRecord m_dragger;  // state of the finger that drags the content, as a shared_ptr; null: none
};
// The names of the values in prefabs.
constexpr std::array<const char*, 3> NamesOf(ScrollRect::Movement) {
    return {"unrestricted", "elastic", "clamped"};
}

// Shows which part of a ScrollRect's content is visible. The player can't drag it.
class Scrollbar final : public Component {
public:
    bool isVertical = false;
    // Both 0 to 1: how much of the content is visible, and how far it is scrolled.
    void Show(float visibleShare, float position);
    void VisitFields(FieldVisitor& fields) override;

private:
    Weak<SceneObject> m_handle;  // the part of the bar that stands for the visible content
};

}  // namespace Platform
