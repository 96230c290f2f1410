#include "ui/windows/AdvancedScrollRect.h"

#include <algorithm>
#include <cmath>

#include "platform/Log.h"
#include "platform/canvas/ScreenPoints.h"

namespace EngineCore {

using namespace Platform;

// An item is an entry of the list, identified by its index. Only items in the view, the visible area, have a
// cell, the object that shows them. A line is a row of a vertical list (m_axis 1) or a column of a horizontal
// one (m_axis 0). The content is the parent of the cells, which moves when the list scrolls. "Before" means
// towards the first item, "after" towards the last one. Offsets are measured from the start of line 0.
// Endless lists (m_totalCount below 0) also have items and lines with negative numbers.

REGISTER_COMPONENT(AdvancedVerticalScrollRect)
REGISTER_COMPONENT(AdvancedHorizontalScrollRect)

void AdvancedScrollRect::VisitFields(FieldVisitor& fields) {
    ScrollRect::VisitFields(fields);
    fields("totalCount", m_totalCount);
    fields("reverseDirection", reverseDirection);
    fields("rubberScale", rubberScale);
    fields("directionSign", directionSign);
    fields("_usePool", UseChildPool);
}

float AdvancedScrollRect::Lines::OffsetOf(int line) const {
    float offset = static_cast<float>(line) * (defaultLength + spacing);
    // Lines between line 0 and this one can be longer or shorter than the default: add the differences.
    auto first = measured.lower_bound(std::min(line, 0)), end = measured.lower_bound(std::max(line, 0));
    for (; first != end; ++first) offset += (line > 0 ? 1.0f : -1.0f) * (first->second - defaultLength);
    return offset;
}
int AdvancedScrollRect::Lines::LineAt(float offset) const {
    // Find two lines around the offset, then search between them.
    int from = -1, to = 1;
    while (OffsetOf(from) > offset) from *= 2;
    while (OffsetOf(to) <= offset) to *= 2;
    while (to - from > 1) {
        int middle = from + (to - from) / 2;
        (OffsetOf(middle) <= offset ? from : to) = middle;
    }
    return from;
}
bool AdvancedScrollRect::Lines::SetLength(int line, float length) {
    auto found = measured.find(line);
    if (std::abs(length - (found == measured.end() ? defaultLength : found->second)) < 0.5f) return false;
    measured[line] = length;
    return true;
}

void AdvancedScrollRect::OnInit() {
    if (!Content() || Content()->Owner()->ChildCount() == 0)
        return DebugUtil::LogError("没有找到template节点!");  // "template node not found"
    m_template = Content()->Owner()->Child(0);
    m_template->SetActive(false);
    m_originalPosition = Content()->AnchoredPosition();
    MeasureTemplate();
    RefillCells();
}

// Reads the size of a cell and the settings of the layout component. Disables that component, since it would
// arrange the visible cells as if they were the whole list.
void AdvancedScrollRect::MeasureTemplate() {
    auto content = Content()->Owner();
    m_cellSize = m_template->GetRect()->Size();
    m_contentSpacing = Vec2(0);
    m_itemsPerLine = 1;
    m_layout = content->Get<LayoutGroup>();
    if (auto grid = content->Get<GridLayout>()) {
        m_cellSize = grid->cellSize;
        m_contentSpacing = grid->spacing;
        if (grid->constraint == GridLayout::Constraint::Flexible)
            DebugUtil::LogError("不支持Flexible Constraint ");  // "Flexible Constraint isn't supported"
        else
            m_itemsPerLine = std::max(grid->count, 1);
    } else if (auto line = content->Get<LineLayout>()) {
        m_contentSpacing[m_axis] = line->spacing;
    }
    m_lines.defaultLength = std::max(m_cellSize[m_axis], 1.0f);
    m_lines.spacing = m_contentSpacing[m_axis];
    if (m_layout) m_layout->SetEnabled(false);
    if (auto fitter = content->Get<SizeFitter>()) fitter->SetEnabled(false);
}

bool AdvancedScrollRect::MeasureCells() {
    if (Content()->Get<GridLayout>()) return false;  // All cells of a grid have the same size.
    // Without a grid, each line has one cell. So an item and its line have the same number.
    bool hasChanged = false;
    for (auto& [item, cell] : m_cells) {
        auto rect = cell->GetRect();
        if (m_layout && m_layout->UsesRequestedSizes(m_axis))
            rect->SetSize(m_axis, Layout::PreferredSize(*cell, m_axis));
        hasChanged |= m_lines.SetLength(item, std::max(rect->Size()[m_axis], 1.0f));
    }
    return hasChanged;
}

void AdvancedScrollRect::SetTotalCount(int count) {
    bool wasEndless = IsEndless();
    m_totalCount = count;
    if (wasEndless || IsEndless()) return RefillCells();
    // ItemEndIndex() is the last item that has a cell.
    while (!m_cells.empty() && ItemEndIndex() >= m_totalCount) ReturnObject(ItemEndIndex());
    Arrange();
    UpdateItems();
}

void AdvancedScrollRect::RefillCells(int startIdx) {
    while (!m_cells.empty()) ReturnObject(ItemEndIndex());
    m_lines.measured.clear();
    StopMovement();
    float startOffset = m_lines.OffsetOf(startIdx / m_itemsPerLine);
    // The content of an endless list starts one view length before the view, see UpdateItems().
    m_contentStartOffset = IsEndless() ? startOffset - Viewport()->Size()[m_axis] : 0;
    Arrange();
    Vec2 position = Content()->AnchoredPosition();
    float distance = startOffset - m_contentStartOffset - HiddenBefore();  // to scroll, towards later items
    // To show later items, the content moves up or to the left; in reversed lists, down or to the right.
    float direction = (m_axis == 1) != reverseDirection ? 1.0f : -1.0f;
    position[m_axis] += distance * direction;
    // Across the scrolling direction, return to 0 or to the position in the prefab.
    int otherAxis = 1 - m_axis, signForZero = m_axis == 1 ? 1 : -1;
    position[otherAxis] = directionSign == signForZero ? 0 : m_originalPosition[otherAxis];
    SetContentAnchoredPosition(position);
    // Scroll back if the list would end within the view.
    SetContentAnchoredPosition(Content()->AnchoredPosition() + CalculateOffset());
    UpdateItems();
}
void AdvancedScrollRect::RefreshCells() {
    // OnAddChildItem makes a cell show its item. It may change the list, so iterate over a copy.
    for (auto& [item, cell] : std::map(m_cells)) OnAddChildItem(item, cell);
}
void AdvancedScrollRect::ClearCells() { SetTotalCount(0); }

Weak<RectTransform> AdvancedScrollRect::GetChildByRealIndex(int item) const {
    auto cell = m_cells.find(item);
    return cell == m_cells.end() ? Weak<RectTransform>() : cell->second->GetRect();
}

void AdvancedScrollRect::LateUpdate() {
    ScrollRect::LateUpdate();
    if (m_template) UpdateItems();
}
void AdvancedScrollRect::SetContentAnchoredPosition(Vec2 position) {
    Vec2 previous = Content()->AnchoredPosition();
    ScrollRect::SetContentAnchoredPosition(position);
    if (Content()->AnchoredPosition() != previous) OnContentAnchoredPositionChanged();
}

// Length of the hidden part of the content before the view. The content starts at the top or on the left; in
// reversed lists, at the bottom or on the right.
float AdvancedScrollRect::HiddenBefore() const {
    auto view = Viewport()->Rect(), content = GetBounds();
    if (m_axis == 1) return reverseDirection ? view.y - content.y : content.Top() - view.Top();
    return reverseDirection ? content.Right() - view.Right() : view.x - content.x;
}
float AdvancedScrollRect::HiddenAfter() const {
    return Content()->Size()[m_axis] - Viewport()->Size()[m_axis] - HiddenBefore();
}
bool AdvancedScrollRect::IsMoveToStart() const { return !IsEndless() && HiddenBefore() < 0.5f; }
bool AdvancedScrollRect::IsMoveToEnd() const { return !IsEndless() && HiddenAfter() < 0.5f; }

float AdvancedScrollRect::PaddingBefore() const {
    if (!m_layout || IsEndless()) return 0;
    float topOrLeft = m_layout->padding.Before(m_axis), sumOfBothEnds = m_layout->padding.Both(m_axis);
    return reverseDirection ? sumOfBothEnds - topOrLeft : topOrLeft;
}

void AdvancedScrollRect::UpdateItems() {
    float viewLength = Viewport()->Size()[m_axis];
    // The content of an endless list is three times as long as the view. When the view comes near an end of
    // the content, centre the content around the view again. The cells stay where they are on the screen.
    if (IsEndless() && !m_cells.empty() && std::min(HiddenBefore(), HiddenAfter()) < viewLength / 2) {
        m_contentStartOffset += HiddenBefore() - viewLength;
        ArrangeKeepingInPlace(ItemStartIndex());
    }
    // Create the cells in the view and remove the others. A new cell can be longer or shorter than assumed,
    // so that fewer or more cells fit into the view. Then repeat this with the measured lengths.
    while (true) {
        float viewStart = HiddenBefore() + m_contentStartOffset - PaddingBefore();  // from line 0
        int first = m_lines.LineAt(viewStart) * m_itemsPerLine;
        int last = (m_lines.LineAt(viewStart + viewLength) + 1) * m_itemsPerLine - 1;
        if (!IsEndless()) {
            first = std::max(first, 0);
            last = std::clamp(last, -1, m_totalCount - 1);
        }
        while (!m_cells.empty() && ItemStartIndex() < first) ReturnObject(ItemStartIndex());
        while (!m_cells.empty() && ItemEndIndex() > last) ReturnObject(ItemEndIndex());
        int fixedItem = m_cells.empty() ? first : ItemStartIndex();  // must not move on the screen
        for (int item = first; item <= last; ++item)
            if (!m_cells.contains(item)) InstantiateNextItem(item);
        if (!MeasureCells()) return;
        ArrangeKeepingInPlace(fixedItem);
    }
}

AdvancedScrollRect::Cell AdvancedScrollRect::AddChild() {  // the default CreateGameObjectHandler
    auto cell = UseChildPool ? m_childPool.Alloc() : Ref<SceneObject>();
    if (!cell) cell = Instantiate(*m_template, Content()->Owner().Get());
    cell->GetRect()->SetSizeDelta(m_cellSize);
    return cell;
}
void AdvancedScrollRect::DeleteChild(Cell cell) {  // the default DeleteGameObjectHandler
    cell->SetActive(false);
    if (!UseChildPool || !m_childPool.Free(cell.Get())) Destroy(cell);
}

void AdvancedScrollRect::InstantiateNextItem(int item) {
    Ref<SceneObject> cell = CreateGameObjectHandler().Get();
    m_cells[item] = cell;
    if (cell->Parent() != Content()->Owner()) cell->SetParent(Content()->Owner().Get());
    SetCellPosition(item, *cell->GetRect());
    cell->SetActive(true);
    OnAddChildItem(item, cell);
}
void AdvancedScrollRect::ReturnObject(int item) {
    auto cell = m_cells.extract(item).mapped();
    OnDeleteChildItem(item, cell);
    DeleteGameObjectHandler(cell);
}

void AdvancedScrollRect::Arrange() {
    int lines = (m_totalCount + m_itemsPerLine - 1) / m_itemsPerLine;
    float length = lines > 0 ? m_lines.OffsetOf(lines) - m_lines.spacing : 0;
    if (m_layout) length += m_layout->padding.Both(m_axis);
    Content()->SetSize(m_axis, IsEndless() ? 3 * Viewport()->Size()[m_axis] : length);
    for (auto& [item, cell] : m_cells) SetCellPosition(item, *cell->GetRect());
}
void AdvancedScrollRect::ArrangeKeepingInPlace(int item) {
    auto positionInView = [&] {
        return Viewport()->ToLocal(m_cells.at(item)->GetRect()->Position())[m_axis];
    };
    float oldPosition = positionInView();
    Arrange();
    Vec2 correction(0);
    correction[m_axis] = oldPosition - positionInView();
    Content()->SetAnchoredPosition(Content()->AnchoredPosition() + correction);
    // Correct the earlier positions, too: dragging and inertia calculate the movement since then.
    m_contentAtDragStart += correction;
    m_previousPosition += correction;
}

void AdvancedScrollRect::SetCellPosition(int item, RectTransform& cell) const {
    // For the negative items of endless lists, % alone would give a negative result.
    int indexInLine = (item % m_itemsPerLine + m_itemsPerLine) % m_itemsPerLine;
    int line = (item - indexInLine) / m_itemsPerLine;
    int otherAxis = 1 - m_axis;
    float step = m_cellSize[otherAxis] + m_contentSpacing[otherAxis];  // from one cell of a line to the next
    Vec2 distance;  // from the corner where the content starts; positive towards later items
    distance[m_axis] = PaddingBefore() + m_lines.OffsetOf(line) - m_contentStartOffset;
    distance[otherAxis] = step * static_cast<float>(indexInLine);
    if (m_layout) {  // Its padding and alignment determine where the first cell of a line starts.
        float lineSize = step * static_cast<float>(m_itemsPerLine) - m_contentSpacing[otherAxis];
        distance[otherAxis] += m_layout->ContentStart(otherAxis, lineSize);
    }
    Vec2 corner(0, 1);  // upper left
    if (reverseDirection) corner[m_axis] = 1 - corner[m_axis];
    Vec2 size = cell.Size();
    cell.SetAnchorMin(corner);
    cell.SetAnchorMax(corner);
    cell.SetPivot(corner);
    cell.SetSizeDelta(size);
    Vec2 inwards = Vec2(1) - 2.0f * corner;  // from the corner into the content: 1 or -1 for each axis
    cell.SetAnchoredPosition(distance * inwards);
}

void AdvancedScrollRect::OnBeginDrag(const PointerRecord& pointer) {
    ScrollRect::OnBeginDrag(pointer);
    if (pointer != m_dragger) return;  // another finger is dragging the list already
    m_pressed = {};
    SetState(ScrollRectMouseStatus::BeginDrag, pointer);
    auto found = std::find_if(m_cells.begin(), m_cells.end(), [&](auto& itemAndCell) {
        return RectContainsScreenPoint(*itemAndCell.second->GetRect(), pointer->pressPosition,
                                       pointer->pressCamera.Get());
    });
    if (found == m_cells.end()) return;
    m_pressed = {found->first, found->second};
    OnDragItem(m_pressed.item, m_pressed.cell);
}

void AdvancedScrollRect::OnDrag(const PointerRecord& pointer) {
    using enum ScrollRectMouseStatus;
    if (pointer != m_dragger) return;
    if (RectContainsScreenPoint(*Viewport(), pointer->position, pointer->pressCamera.Get())) {
        if (m_currentMouseState == ExitScrollRect) SetState(ReEnterScrollRect, pointer);
        m_currentMouseState = Draging;  // reported by OnScrollRectDragging, not as a change of the state
        ScrollRect::OnDrag(pointer);
        OnScrollRectDragging(pointer);
    } else if (m_currentMouseState == ExitScrollRect) {
        OnMouseExitScrollRectAndDragging(pointer);
    } else {
        SetState(ExitScrollRect, pointer);
    }
}

void AdvancedScrollRect::OnEndDrag(const PointerRecord& pointer) {
    if (pointer != m_dragger) return;
    ScrollRect::OnEndDrag(pointer);
    SetState(ScrollRectMouseStatus::EndDrag, pointer);
    m_pressed = {};
}

void AdvancedScrollRect::SetState(ScrollRectMouseStatus state, const PointerRecord& pointer) {
    m_currentMouseState = state;
    OnMouseStateChanged(state, pointer);
}

}  // namespace EngineCore
