#include "platform/pointer/ScrollRect.h"

#include <algorithm>

#include "platform/Clock.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/ScreenPoints.h"

namespace Platform {

void ScrollRect::VisitFields(FieldVisitor& fields) {
    fields("content", m_content);
    fields("viewport", m_viewport);
    fields("horizontal", horizontal);
    fields("vertical", vertical);
    fields("movementType", movement);
    fields("elasticity", elasticity);
    fields("inertia", inertia);
    fields("deceleration", speedKeptPerSecond);  // despite the stored name, a higher value brakes less
    fields("sensitivity", sensitivity);
    fields("horizontalBar", m_horizontalBar);
    fields("verticalBar", m_verticalBar);
}
REGISTER_COMPONENT(ScrollRect)

Weak<RectTransform> ScrollRect::Content() const {
    return m_content ? m_content->GetRect() : Weak<RectTransform>();
}
void ScrollRect::SetContent(Weak<SceneObject> content) { m_content = content; }
Weak<RectTransform> ScrollRect::Viewport() const { return m_viewport ? m_viewport->GetRect() : GetRect(); }

Rectangle ScrollRect::GetBounds() const {
    auto view = Viewport();
    auto corners = Content()->WorldCorners();
    Vec2 min(view->ToLocal(corners[0])), max = min;
    for (auto& corner : corners) {
        Vec2 local(view->ToLocal(corner));
        min = glm::min(min, local);
        max = glm::max(max, local);
    }
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

// Returns how far the content must move back after a movement by delta, to leave no gap between its edges and
// those of the viewport. Content that is smaller than the viewport goes to the viewport's top left corner.
Vec2 ScrollRect::CalculateOffset(const Vec2& delta) const {
    Vec2 offset{0};
    if (movement == Movement::Unrestricted) return offset;
    auto view = Viewport()->Rect(), content = GetBounds();
    Vec2 min = Vec2(content.x, content.y) + delta, max = min + Vec2(content.width, content.height);
    // Movements that would align the edges of the content with those of the viewport.
    float alignLeft = view.x - min.x, alignRight = view.Right() - max.x;
    float alignBottom = view.y - min.y, alignTop = view.Top() - max.y;
    // A gap at the right or bottom is closed only as far as no gap opens on the other side.
    if (horizontal && alignRight > 0) offset.x = std::min(alignRight, alignLeft);
    if (horizontal && alignLeft < 0) offset.x = alignLeft;
    if (vertical && alignBottom < 0) offset.y = std::max(alignBottom, alignTop);
    if (vertical && alignTop > 0) offset.y = alignTop;
    return offset;
}

// If the content followed the finger, a gap of overStretch would open at the edge of the viewport. Returns a
// smaller gap: the larger it is, the slower it grows. It never reaches the size of the viewport.
float ScrollRect::RubberDelta(float overStretch, float viewSize) const {
    constexpr float shareAtEdge = 0.55f;  // at first, it grows by 55 % of the finger's movement
    float sign = overStretch < 0 ? -1 : 1;
    return (1 - 1 / (std::abs(overStretch) * shareAtEdge / viewSize + 1)) * viewSize * sign;
}

void ScrollRect::SetContentAnchoredPosition(Vec2 position) {
    auto content = Content();
    Vec2 now = content->AnchoredPosition();
    if (!horizontal) position.x = now.x;
    if (!vertical) position.y = now.y;
    if (position != now) content->SetAnchoredPosition(position);
}

static Vec2 LocalPoint(const RectTransform& view, const PointerState& pointer) {
    return ScreenToLocalOnPlane(view, pointer.position, pointer.pressCamera.Get()).value_or(Vec2(0));
}

// A PointerRecord is a shared pointer to the finger's state. It is the same in all events until the release.
void ScrollRect::OnBeginDrag(const PointerRecord& pointer) {
    if (m_dragger || !Content()) return;
    m_dragger = pointer;
    m_velocity = Vec2(0);
    m_pointerAtDragStart = LocalPoint(*Viewport(), *pointer);
    m_contentAtDragStart = m_previousPosition = Content()->AnchoredPosition();
}

void ScrollRect::OnDrag(const PointerRecord& pointer) {
    if (pointer != m_dragger || !Content()) return;  // ignores other fingers
    auto view = Viewport();
    Vec2 position = m_contentAtDragStart + LocalPoint(*view, *pointer) - m_pointerAtDragStart;
    Vec2 overStretch = -CalculateOffset(position - Content()->AnchoredPosition());
    position -= overStretch;
    if (movement == Movement::Elastic) {  // the content still follows a little, and a gap opens
        if (overStretch.x != 0) position.x += RubberDelta(overStretch.x, view->Size().x);
        if (overStretch.y != 0) position.y += RubberDelta(overStretch.y, view->Size().y);
    }
    SetContentAnchoredPosition(position);
}

void ScrollRect::OnEndDrag(const PointerRecord& pointer) {
    if (pointer == m_dragger) m_dragger = nullptr;
}
void ScrollRect::OnDisable() {
    m_dragger = nullptr;
    m_velocity = Vec2(0);
}

void ScrollRect::OnScroll(const PointerRecord&, const Vec2& notches) {
    if (!Content()) return;
    constexpr float unitsPerNotch = 40;
    Vec2 turns = notches;
    // A vertical wheel also scrolls horizontal lists: turning it towards the player scrolls to the right.
    if (!vertical && turns.x == 0) turns.x = -turns.y;
    SetContentAnchoredPosition(Content()->AnchoredPosition() - turns * unitsPerNotch * sensitivity);
    if (movement != Movement::Unrestricted)
        SetContentAnchoredPosition(Content()->AnchoredPosition() + CalculateOffset());
}

void ScrollRect::LateUpdate() {
    if (!Content()) return;
    float seconds = Clock::UnscaledDelta();
    Vec2 position = Content()->AnchoredPosition();
    if (!m_dragger && seconds > 0) {
        Vec2 backToEdge = CalculateOffset();
        for (int axis = 0; axis < 2; ++axis) {
            if (movement == Movement::Elastic && std::abs(backToEdge[axis]) > 0.01f) {
                m_velocity[axis] = 0;
                // 95 % of the way within `elasticity` seconds.
                float share = 1 - std::exp(-3 * seconds / std::max(elasticity, 0.001f));
                position[axis] += backToEdge[axis] * share;
            } else if (inertia && std::abs(m_velocity[axis]) > 1) {
                m_velocity[axis] *= std::pow(speedKeptPerSecond, seconds);
                position[axis] += m_velocity[axis] * seconds;
            } else {
                m_velocity[axis] = 0;
            }
        }
        SetContentAnchoredPosition(position);
        if (movement == Movement::Clamped) SetContentAnchoredPosition(position + CalculateOffset());
    }
    position = Content()->AnchoredPosition();
    // Average the speed of the drag over about 0.1 s, for the inertia after the release.
    if (m_dragger && inertia && seconds > 0)
        m_velocity =
            glm::mix(m_velocity, (position - m_previousPosition) / seconds, std::min(seconds * 10, 1.0f));
    if (position != m_previousPosition) onChanged(NormalizedPosition());
    m_previousPosition = position;
    UpdateScrollbars();
}

void ScrollRect::UpdateScrollbars() {
    auto view = Viewport()->Rect(), content = GetBounds();
    Vec2 position = NormalizedPosition();
    if (m_horizontalBar) m_horizontalBar->Show(view.width / std::max(content.width, view.width), position.x);
    if (m_verticalBar) m_verticalBar->Show(view.height / std::max(content.height, view.height), position.y);
}

// For each axis, 0 if the left or bottom end of the content is visible, and 1 if the right or top end is.
Vec2 ScrollRect::NormalizedPosition() const {
    auto view = Viewport()->Rect(), content = GetBounds();
    Vec2 range(content.width - view.width, content.height - view.height);
    Vec2 scrolled = Vec2(view.x, view.y) - Vec2(content.x, content.y);
    auto normalised = [&](int axis) {
        if (range[axis] > 0) return scrolled[axis] / range[axis];
        // Content that fits into the viewport is at 0, or at 1 while it sticks out at the left or bottom.
        return scrolled[axis] > 0 ? 1.0f : 0.0f;
    };
    return {normalised(0), normalised(1)};
}

void ScrollRect::SetNormalizedPosition(const Vec2& position) {
    if (!Content()) return;
    Canvas::RunLayoutNow();  // the size of the content may depend on pending layout
    auto view = Viewport()->Rect(), content = GetBounds();
    Vec2 range = glm::max(Vec2(content.width - view.width, content.height - view.height), Vec2(0));
    Vec2 newCorner = Vec2(view.x, view.y) - range * position;  // bottom left of the content
    SetContentAnchoredPosition(Content()->AnchoredPosition() + newCorner - Vec2(content.x, content.y));
    SetContentAnchoredPosition(Content()->AnchoredPosition() + CalculateOffset());
    m_velocity = Vec2(0);
}

void Scrollbar::VisitFields(FieldVisitor& fields) {
    fields("handle", m_handle);
    fields("isVertical", isVertical);
}
REGISTER_COMPONENT(Scrollbar)

void Scrollbar::Show(float visibleShare, float position) {
    if (!m_handle) return;
    Owner()->SetActive(visibleShare < 1);  // hidden if everything is visible
    int axis = isVertical ? 1 : 0;
    auto rect = m_handle->GetRect();
    Vec2 from = rect->AnchorMin(), to = rect->AnchorMax();
    from[axis] = std::clamp(position, 0.0f, 1.0f) * (1 - visibleShare);
    to[axis] = from[axis] + visibleShare;
    rect->SetAnchorMin(from);
    rect->SetAnchorMax(to);
}

}  // namespace Platform
