#include "ui/windows/AdvancedScrollRect.h"

#include <algorithm>
#include <cmath>

#include "platform/Log.h"
#include "platform/canvas/Layout.h"
#include "platform/canvas/ScreenPoints.h"

namespace EngineCore {

using namespace Platform;

REGISTER_COMPONENT(AdvancedVerticalScrollRect)
REGISTER_COMPONENT(AdvancedHorizontalScrollRect)

void AdvancedScrollRect::OnInit() {
    if (!Content() || Content()->Owner()->ChildCount() == 0) return Log::Error("没有找到template节点!");
    m_template = Content()->Owner()->Child(0);
    m_template->SetActive(false);
    MeasureRows();
}

// The rows are placed here: a layout would know only those that are there.
void AdvancedScrollRect::MeasureRows() {
    auto content = Content()->Owner();
    m_cell = m_template->GetRect()->Size();
    if (auto grid = content->Get<GridLayout>()) {
        m_cell = grid->cellSize;
        m_spacing = grid->spacing;
        if (grid->constraint == GridLayout::Constraint::Flexible)
            Log::Error("不支持Flexible Constraint ");
        else
            m_inLine = std::max(grid->count, 1);
    } else if (auto line = content->Get<LineLayout>()) {
        m_spacing[m_axis] = line->spacing;
    }
    if (auto layout = content->Get<LayoutGroup>()) layout->SetEnabled(false);
    if (auto fitter = content->Get<SizeFitter>()) fitter->SetEnabled(false);
}

void AdvancedScrollRect::SetTotalCount(int count) {
    m_totalCount = std::max(count, 0);
    while (!m_rows.empty() && ItemEndIndex() >= m_totalCount) GiveBack(ItemEndIndex());
    int lines = (m_totalCount + m_inLine - 1) / m_inLine;
    Vec2 size = Content()->SizeDelta();
    size[m_axis] = static_cast<float>(lines) * (m_cell + m_spacing)[m_axis] - (lines ? m_spacing[m_axis] : 0);
    Content()->SetSizeDelta(size);
    UpdateItems();
}

void AdvancedScrollRect::RefillCells(int startIdx) {
    while (!m_rows.empty()) GiveBack(ItemEndIndex());
    float hidden = (Content()->Size() - Viewport()->Size())[m_axis];
    float before = static_cast<float>(startIdx / m_inLine) * (m_cell + m_spacing)[m_axis];
    float share = hidden > 0 ? std::clamp(before / hidden, 0.0f, 1.0f) : 0;
    SetNormalisedPosition(m_axis ? Vec2(0, 1 - share) : Vec2(share, 1));
    UpdateItems();
}
void AdvancedScrollRect::RefreshCells() {
    for (auto& [item, row] : std::map(m_rows)) OnAddChildItem(item, row);
}
void AdvancedScrollRect::ClearCells() { SetTotalCount(0); }

Weak<RectTransform> AdvancedScrollRect::GetChildByRealIndex(int item) const {
    auto row = m_rows.find(item);
    return row == m_rows.end() ? Weak<RectTransform>() : row->second->GetRect();
}

void AdvancedScrollRect::LateUpdate() {
    ScrollRect::LateUpdate();
    if (m_template) UpdateItems();
}

float AdvancedScrollRect::Before() const {
    auto view = Viewport()->Rect(), content = ContentBounds();
    return m_axis ? content.Top() - view.Top() : view.x - content.x;
}
float AdvancedScrollRect::Behind() const {
    return Content()->Size()[m_axis] - Viewport()->Size()[m_axis] - Before();
}
bool AdvancedScrollRect::IsMoveToStart() const { return Before() < 0.5f; }
bool AdvancedScrollRect::IsMoveToEnd() const { return Behind() < 0.5f; }

void AdvancedScrollRect::UpdateItems() {
    float before = Before(), seen = Viewport()->Size()[m_axis], step = (m_cell + m_spacing)[m_axis];
    int first = std::max(static_cast<int>(std::floor(before / step)), 0) * m_inLine;
    int end =
        std::clamp((static_cast<int>(std::floor((before + seen) / step)) + 1) * m_inLine, 0, m_totalCount);
    while (!m_rows.empty() && ItemStartIndex() < first) GiveBack(ItemStartIndex());
    while (!m_rows.empty() && ItemEndIndex() >= end) GiveBack(ItemEndIndex());
    for (int item = first; item < end; ++item)
        if (!m_rows.contains(item)) Add(item);
}

void AdvancedScrollRect::Add(int item) {
    auto row = m_idle.Alloc();
    if (!row) row = Instantiate(*m_template, Content()->Owner().Get());
    m_rows[item] = row;
    Vec2 place;
    place[m_axis] = static_cast<float>(item / m_inLine);
    place[1 - m_axis] = static_cast<float>(item % m_inLine);
    auto rect = row->GetRect();
    rect->SetAnchorMin({0, 1});
    rect->SetAnchorMax({0, 1});
    rect->SetPivot({0, 1});
    rect->SetSizeDelta(m_cell);
    rect->SetAnchoredPosition(place * (m_cell + m_spacing) * Vec2(1, -1));
    row->SetActive(true);
    OnAddChildItem(item, row);
}
void AdvancedScrollRect::GiveBack(int item) {
    auto row = m_rows.extract(item).mapped();
    OnDeleteChildItem(item, row);
    row->SetActive(false);
    if (!m_idle.Free(row)) Destroy(row.Get());
}

void AdvancedScrollRect::OnBeginDrag(const PointerRecord& event) {
    ScrollRect::OnBeginDrag(event);
    if (event != m_dragger) return;
    Tell(ScrollRectMouseStatus::BeginDrag, event);
    for (auto& [item, row] : std::map(m_rows))
        if (RectContainsScreenPoint(*row->GetRect(), event->position, event->pressCamera.Get()))
            return OnDragItem(item, row);
}

void AdvancedScrollRect::OnDrag(const PointerRecord& event) {
    using enum ScrollRectMouseStatus;
    if (event != m_dragger) return;
    if (RectContainsScreenPoint(*Viewport(), event->position, event->pressCamera.Get())) {
        if (m_mouseState == ExitScrollRect) Tell(ReEnterScrollRect, event);
        m_mouseState = Draging;
        ScrollRect::OnDrag(event);
        OnScrollRectDragging(event);
    } else if (m_mouseState == ExitScrollRect) {
        OnMouseExitScrollRectAndDragging(event);
    } else {
        Tell(ExitScrollRect, event);
    }
}

void AdvancedScrollRect::OnEndDrag(const PointerRecord& event) {
    if (event != m_dragger) return;
    ScrollRect::OnEndDrag(event);
    Tell(ScrollRectMouseStatus::EndDrag, event);
}

void AdvancedScrollRect::Tell(ScrollRectMouseStatus state, const PointerRecord& event) {
    m_mouseState = state;
    OnMouseStateChanged(state, event);
}

}  // namespace EngineCore
