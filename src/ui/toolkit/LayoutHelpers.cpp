#include "ui/toolkit/LayoutHelpers.h"

#include <algorithm>
#include <cmath>

#include "platform/Clock.h"
#include "platform/canvas/Canvas.h"

namespace KXGUI {

using namespace Platform;

// ScrollPage makes a scroll view snap to whole pages, and marks the current page in a row of dots.
void ScrollPage::Start() { Init(); }
// Fills pageList with a dot for each page, and pageArray with the scroll positions of the pages, from 0 to 1.
void ScrollPage::Init() {
    for (auto& dot : std::exchange(pageList, {}))
        if (dot) Destroy(dot.Get());
    pageArray.clear();
    Canvas::RunLayoutNow();  // so that the content has its new size
    targethorizontal = 0;    // scroll position of the current page, to which Update() moves
    ScrollTo(targethorizontal);
    auto content = Get<ScrollRect>() ? Get<ScrollRect>()->Content() : Weak<RectTransform>();
    auto grid = content ? content->Get<GridLayout>() : Weak<GridLayout>();
    if (!grid) return;
    // Each cell of the grid is a page.
    float gap = grid->spacing.x;  // There is none after the last page.
    int pages = static_cast<int>((content->Size().x + gap) / (grid->cellSize.x + gap));
    for (int i = 0; i < pages; ++i) {
        pageArray.push_back(static_cast<float>(i) / static_cast<float>(std::max(pages - 1, 1)));
        if (!page) continue;  // despite its name, the template of the dots, which are optional
        auto dot = Instantiate(*page, page->Parent().Get());
        dot->SetActive(true);
        if (auto toggle = dot->Get<Toggle>()) {
            toggle->SetGroup(dot->Parent()->Get<ToggleGroup>());
            toggle->SetOn(false);
        }
        pageList.push_back(dot);
    }
    SelectDot(0);
}
void ScrollPage::SelectDot(size_t index) {
    auto dot = index < pageList.size() ? pageList[index]->Get<Toggle>() : Weak<Toggle>();
    if (dot) dot->SetOn(true);
}
void ScrollPage::ScrollTo(float position) {
    if (auto view = Get<ScrollRect>()) view->SetNormalizedPosition({position, view->NormalizedPosition().y});
}
// Scrolls towards the current page, unless the player is dragging.
void ScrollPage::Update() {
    auto view = Get<ScrollRect>();
    if (isDrag || !view || pageArray.empty()) return;
    float position = view->NormalizedPosition().x;
    if (std::abs(position - targethorizontal) > 0.0001f)
        ScrollTo(std::lerp(position, targethorizontal, std::min(Clock::Delta() * smooting, 1.0f)));
}
void ScrollPage::OnEndDrag(const PointerRecord&) {
    isDrag = false;
    if (pageArray.empty()) return;
    float position = Get<ScrollRect>()->NormalizedPosition().x;
    auto nearest = std::min_element(pageArray.begin(), pageArray.end(), [position](float a, float b) {
        return std::abs(a - position) < std::abs(b - position);
    });
    targethorizontal = *nearest;
    SelectDot(static_cast<size_t>(nearest - pageArray.begin()));
}
void ScrollPage::VisitFields(FieldVisitor& fields) {
    fields("smooting", smooting);
    fields("page", page);
}
REGISTER_COMPONENT(ScrollPage)

// UIWHAdaptive gives its object the size of another one.
void UIWHAdaptive::LateUpdate() {
    if (obj && obj->GetRect()) GetRect()->SetSizeDelta(obj->GetRect()->SizeDelta());
}
REGISTER_COMPONENT(UIWHAdaptive)

// NumberRoll shows the sprites in m_NumberStr in turn, each for m_speed seconds, and stops at one of them.
void NumberRoll::Start() { ShowSprite(0); }
void NumberRoll::ShowSprite(size_t index) {
    if (auto image = Get<LazyLoadImage>(); image && index < m_NumberStr.size())
        image->SetSpriteName(m_NumberStr[index]);
}
void NumberRoll::Update() {
    m_time += Clock::Delta();
    float rollingTime = m_time - m_startDelay;
    if (rollingTime < 0 || m_NumberStr.empty()) return;
    if (rollingTime >= m_TotalTime) {
        ShowSprite(static_cast<size_t>(m_FinalIndex));
        return StopUpdates();
    }
    auto index = static_cast<size_t>(rollingTime / std::max(m_speed, 0.001f)) % m_NumberStr.size();
    if (std::exchange(m_index, index) != index) ShowSprite(index);
}
void NumberRoll::VisitFields(FieldVisitor& fields) {
    fields("m_NumberStr", m_NumberStr);
    fields("m_speed", m_speed);
    fields("m_FinalIndex", m_FinalIndex);
    fields("m_TotalTime", m_TotalTime);
    fields("m_startDelay", m_startDelay);
}
REGISTER_COMPONENT(NumberRoll)

// LayoutContentSizeFitter reports the size of its object's contents to the layout group around the object.
void LayoutContentSizeFitter::SetFit(int axis, Fit fit) {
    if (std::exchange(m_fit[axis], fit) != fit) MarkLayoutDirty();
}
LayoutSizes LayoutContentSizeFitter::GetLayoutSizes(int axis) {
    // Layout::MinSize() and PreferredSize() ask all components of this object for their sizes, also this one.
    // So they call this function again. That inner call reports nothing, so that only the contents count.
    if (m_fit[axis] == Fit::Unconstrained || m_isMeasuring) return {};
    m_isMeasuring = true;
    float min = Layout::MinSize(*Owner(), axis), preferred = Layout::PreferredSize(*Owner(), axis);
    m_isMeasuring = false;
    return {min, m_fit[axis] == Fit::Min ? min : preferred, /*flexible: not set*/ -1};
}
void LayoutContentSizeFitter::VisitFields(FieldVisitor& fields) {
    fields("horizontalFit", m_fit[0]);
    fields("verticalFit", m_fit[1]);
}
REGISTER_COMPONENT(LayoutContentSizeFitter)

// Keeps this object, a part of the UI, over an object of the scene. The hierarchy is: the object to follow >
// root > canvas > this object.
void UIUpdatePositionFromWorld::Update() {
    auto canvas = Owner()->Parent();
    auto root = canvas ? canvas->Parent() : Weak<SceneObject>();
    if (!ManualUpdate) {  // WorldPosition isn't set by other code.
        if (!root || !root->Parent()) return;
        // The canvas must not move with the object to follow, although it is below that object.
        root->GetTransform()->SetPosition(Vec3(0));
        root->GetTransform()->SetRotation(noRotation);
        WorldPosition = root->Parent()->GetTransform()->Position();
    }
    // Only the canvas with the game's windows gets its size automatically. Use the same size for this one.
    if (canvas && canvas->GetRect()) canvas->GetRect()->SetSize(RectTransform::canvasSize);
    if (auto camera = Camera::Main())
        GetRect()->SetAnchoredPosition(Vec2(camera->WorldToScreen(WorldPosition)) / Canvas::ScaleFactor());
}
REGISTER_COMPONENT(UIUpdatePositionFromWorld)

}  // namespace KXGUI
