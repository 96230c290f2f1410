#pragma once
#include <map>

#include "engine/kernel/MemoryPool.h"
#include "events/SafeAction.h"
#include "platform/canvas/Layout.h"
#include "platform/pointer/ScrollRect.h"

namespace EngineCore {

// Progress of a drag that has started on a list. The pointer can leave the list and return to it.
enum class ScrollRectMouseStatus { None, BeginDrag, Draging, ReEnterScrollRect, ExitScrollRect, EndDrag };

// A list of any length that creates only its visible cells. A cell is the object that shows one item. A line
// is a row of a vertical list or a column of a horizontal one. It has one cell or, in a grid, several.
//
// The content is the object that moves when the list scrolls. In the prefab, it has one child, the template
// of the cells. It can have a grid or line layout, whose padding, alignment and spacing apply. In a grid all
// cells have the same size; otherwise each cell can have its own length, which is its size in the scrolling
// direction. The owner of the list fills the cells:
//
//     list->OnAddChildItem = Bind<&MailUILogic::ShowMail>(this);
//     list->OnInit();
//     list->SetTotalCount(mails.size());
class AdvancedScrollRect : public Platform::ScrollRect {
public:
    using Cell = Platform::Weak<Platform::SceneObject>;

    // Items are identified by their index.
    SafeAction<int /*item*/, Cell> OnAddChildItem;     // the handler must make the cell show this item
    SafeAction<int /*item*/, Cell> OnDeleteChildItem;  // the cell no longer shows this item
    SafeAction<int /*item*/, Cell> OnDragItem;         // a drag has started on this cell
    // Create and remove cells. The owner of the list can replace these handlers.
    SafeFunc<Cell> CreateGameObjectHandler = Platform::Bind<&AdvancedScrollRect::AddChild>(this);
    SafeAction<Cell> DeleteGameObjectHandler = Platform::Bind<&AdvancedScrollRect::DeleteChild>(this);

    // Progress of a drag. While the pointer is outside the list, the list doesn't scroll, so that an item can
    // be dragged elsewhere. OnMouseStateChanged reports all states except for Draging.
    SafeAction<ScrollRectMouseStatus, const Platform::PointerRecord&> OnMouseStateChanged;
    SafeAction<const Platform::PointerRecord&> OnScrollRectDragging;              // moved within the list
    SafeAction<const Platform::PointerRecord&> OnMouseExitScrollRectAndDragging;  // moved outside the list
    SafeAction<> OnContentAnchoredPositionChanged;                                // the list has scrolled

    bool reverseDirection = false;  // the first item is at the bottom or on the right
    float rubberScale = 1;          // scales how far the list can be dragged beyond its ends; 0: not at all
    // RefillCells() also resets the content's position across the scrolling direction. 1 in vertical lists
    // and -1 in horizontal ones reset it to 0, all other values to the position in the prefab.
    int directionSign = 0;
    bool UseChildPool = true;  // reuses cells that are no longer visible

    // The default handlers for creating and removing cells.
    Cell AddChild();
    void DeleteChild(Cell cell);

    void OnInit();  // Call it before using the list, and again after changing its layout.
    int TotalCount() const { return m_totalCount; }
    void SetTotalCount(int count);       // number of items; below 0: endless in both directions
    void RefillCells(int startIdx = 0);  // scrolls to this item and creates all cells again
    void RefreshCells();                 // calls OnAddChildItem again for the existing cells
    void ClearCells();                   // sets the number of items to 0

    // The first and the last item that have a cell; 0 and -1 if there are no cells.
    int ItemStartIndex() const { return m_cells.empty() ? 0 : m_cells.begin()->first; }
    int ItemEndIndex() const { return m_cells.empty() ? -1 : m_cells.rbegin()->first; }
    // Whether the list is scrolled to its start or end. Always false for endless lists.
    bool IsMoveToStart() const;
    bool IsMoveToEnd() const;
    Platform::Weak<Platform::RectTransform> GetChildByRealIndex(int item) const;  // null if it has no cell

    // The scroll position. Empty and endless lists always report the middle.
    Platform::Vec2 NormalizedPosition() const override {
        return m_totalCount > 0 ? ScrollRect::NormalizedPosition() : Platform::Vec2(0.5f);
    }

    // The item and the cell on which the current drag started; -1 and null if there is none.
    int OnDraggingItemIndex() const { return m_pressed.item; }
    Cell OnDraggingGameObject() const { return m_pressed.cell; }

    void OnBeginDrag(const Platform::PointerRecord& pointer) override;
    void OnDrag(const Platform::PointerRecord& pointer) override;
    void OnEndDrag(const Platform::PointerRecord& pointer) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    explicit AdvancedScrollRect(int axis) : m_axis(axis) {}
    void LateUpdate() override;
    void SetContentAnchoredPosition(Platform::Vec2 position) override;
    float RubberDelta(float overStretch, float viewSize) const override {
        return rubberScale * ScrollRect::RubberDelta(overStretch, viewSize);
    }

private:
    using Vec2 = Platform::Vec2;

    // The lengths of all lines in the scrolling direction, such as the heights of rows. Endless lists also
    // have lines with negative numbers, before line 0.
    struct Lines {
        float defaultLength = 1, spacing = 0;  // spacing: between two lines
        std::map<int, float> measured;         // lengths that differ from the default

        float OffsetOf(int line) const;          // from the start of line 0
        int LineAt(float offset) const;          // the reverse of OffsetOf()
        bool SetLength(int line, float length);  // returns false if the line had this length already
    };

    bool IsEndless() const { return m_totalCount < 0; }
    void MeasureTemplate();
    bool MeasureCells();  // updates m_lines; returns true if a length has changed
    // Length of the content that is hidden before the view (towards the first item) and after it.
    float HiddenBefore() const;
    float HiddenAfter() const;
    float PaddingBefore() const;
    void UpdateItems();                    // creates the cells in the view and removes the others
    void InstantiateNextItem(int item);    // creates the cell of any item, despite its name
    void ReturnObject(int item);           // removes the cell of an item
    void Arrange();                        // sets the length of the content and the positions of all cells
    void ArrangeKeepingInPlace(int item);  // like Arrange(), but this item stays where it is on the screen
    void SetCellPosition(int item, Platform::RectTransform& cell) const;
    void SetState(ScrollRectMouseStatus state, const Platform::PointerRecord& pointer);

    const int m_axis;  // of scrolling: 0 horizontal, 1 vertical
    ScrollRectMouseStatus m_currentMouseState = ScrollRectMouseStatus::None;
    struct {
        int item = -1;
        Cell cell;
    } m_pressed;                 // where the current drag started, see OnDraggingItemIndex()
    Vec2 m_originalPosition{0};  // position of the content in the prefab
    int m_totalCount = 0;
    int m_itemsPerLine = 1;
    // Where the content starts, measured from line 0. Always 0, except in endless lists: their content only
    // covers the lines around the view.
    float m_contentStartOffset = 0;
    Vec2 m_cellSize{0}, m_contentSpacing{0};  // spacing: between cells, horizontal and vertical
    Lines m_lines;
    Platform::Weak<Platform::LayoutGroup> m_layout;
    Platform::Ref<Platform::SceneObject> m_template;
    std::map<int, Platform::Ref<Platform::SceneObject>> m_cells;                   // by item
    MemoryPool<Platform::Ref<Platform::SceneObject>> m_childPool{/*maxSize=*/10};  // removed cells, for reuse
};

class AdvancedVerticalScrollRect final : public AdvancedScrollRect {
public:
    AdvancedVerticalScrollRect() : AdvancedScrollRect(/*axis=*/1) { horizontal = false; }
};
class AdvancedHorizontalScrollRect final : public AdvancedScrollRect {
public:
    AdvancedHorizontalScrollRect() : AdvancedScrollRect(/*axis=*/0) { vertical = false; }
};

}  // namespace EngineCore
