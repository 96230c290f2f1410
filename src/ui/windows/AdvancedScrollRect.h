#pragma once
#include <map>

#include "engine/kernel/MemoryPool.h"
#include "events/SafeAction.h"
#include "platform/canvas/Layout.h"
#include "platform/pointer/ScrollRect.h"

namespace EngineCore {

// Progress of a drag that has started on a list. The pointer can leave the list and return to it.
enum class ScrollRectMouseStatus { None, BeginDrag, Draging, ReEnterScrollRect, ExitScrollRect, EndDrag };

// A list of any length that creates only its visible rows. A row is the object that shows one item. A line
// consists of one row or, in a grid, of several rows side by side.
//
// In the prefab, the content has one child, the template of the rows. It can have a grid or line layout,
// whose padding, alignment and spacing apply. In a grid all rows have the same size; otherwise each row has
// its preferred length. The owner of the list fills the rows:
//
//     list->OnAddChildItem = Bind<&MailUILogic::ShowMail>(this);
//     list->OnInit();
//     list->SetTotalCount(mails.size());
class AdvancedScrollRect : public Platform::ScrollRect {
public:
    using Row = Platform::Weak<Platform::SceneObject>;

    // Items are identified by their index.
    SafeAction<int /*item*/, Row> OnAddChildItem;     // the handler must make the row show this item
    SafeAction<int /*item*/, Row> OnDeleteChildItem;  // the row no longer shows this item
    SafeAction<int /*item*/, Row> OnDragItem;         // a drag has started on this row
    // Create and remove rows. The owner of the list can replace these handlers.
    SafeFunc<Row> CreateGameObjectHandler = Platform::Bind<&AdvancedScrollRect::AddChild>(this);
    SafeAction<Row> DeleteGameObjectHandler = Platform::Bind<&AdvancedScrollRect::DeleteChild>(this);

    // Progress of a drag. While the pointer is outside the list, the list doesn't scroll, so that an item can
    // be dragged elsewhere. OnMouseStateChanged reports all states except for Draging.
    SafeAction<ScrollRectMouseStatus, const Platform::PointerRecord&> OnMouseStateChanged;
    SafeAction<const Platform::PointerRecord&> OnScrollRectDragging;              // moved within the list
    SafeAction<const Platform::PointerRecord&> OnMouseExitScrollRectAndDragging;  // moved outside the list
    SafeAction<> OnContentAnchoredPositionChanged;                                // the list has scrolled

    bool reverseDirection = false;  // the first item is at the bottom or on the right
    float rubberScale = 1;          // scales how far the list can be dragged beyond its ends; 0: not at all
    // Where RefillCells() puts the content across the scrolling direction. 1 in a vertical list: at x = 0.
    // -1 in a horizontal list: at y = 0. Otherwise: where it is in the prefab.
    int directionSign = 0;
    bool UseChildPool = true;  // reuses rows that are no longer visible

    // The default handlers for creating and removing rows.
    Row AddChild();
    void DeleteChild(Row row);

    void OnInit();  // Call it before using the list, and again after changing its layout.
    int TotalCount() const { return m_totalCount; }
    void SetTotalCount(int count);       // number of items; below 0: endless in both directions
    void RefillCells(int startIdx = 0);  // scrolls to this item and creates all rows again
    void RefreshCells();                 // calls OnAddChildItem again for the existing rows
    void ClearCells();                   // sets the number of items to 0

    // The first and the last item that have a row; 0 and -1 if there are no rows.
    int ItemStartIndex() const { return m_rows.empty() ? 0 : m_rows.begin()->first; }
    int ItemEndIndex() const { return m_rows.empty() ? -1 : m_rows.rbegin()->first; }
    // Whether the list is scrolled to its start or end. Always false for endless lists.
    bool IsMoveToStart() const;
    bool IsMoveToEnd() const;
    Platform::Weak<Platform::RectTransform> GetChildByRealIndex(int item) const;  // null if it has no row

    // The scroll position. Empty and endless lists always report the middle.
    Platform::Vec2 NormalizedPosition() const override {
        return m_totalCount > 0 ? ScrollRect::NormalizedPosition() : Platform::Vec2(0.5f);
    }

    // The item and the row on which the current drag started; -1 and null if there is none.
    int OnDraggingItemIndex() const { return m_dragged.item; }
    Row OnDraggingGameObject() const { return m_dragged.row; }

    void OnBeginDrag(const Platform::PointerRecord& event) override;
    void OnDrag(const Platform::PointerRecord& event) override;
    void OnEndDrag(const Platform::PointerRecord& event) override;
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

    // The lengths of all lines, in the scrolling direction. Line numbers are negative before the start of an
    // endless list.
    struct Lines {
        float defaultLength = 1, spacing = 0;
        std::map<int, float> measured;  // lengths that differ from the default

        float OffsetOf(int line) const;          // from the start of line 0
        int LineAt(float offset) const;          // the reverse of OffsetOf()
        bool SetLength(int line, float length);  // returns false if the line had this length already
    };

    bool IsEndless() const { return m_totalCount < 0; }
    void MeasureTemplate();
    bool MeasureRows();  // updates m_lines; returns true if a length has changed
    // Length of the content that is hidden before the view (towards the first item) and after it.
    float HiddenBefore() const;
    float HiddenAfter() const;
    float PaddingBefore() const;
    void UpdateItems();                   // creates the rows in the view and removes the others
    void InstantiateNextItem(int item);   // creates the row of any item, despite its name
    void ReturnObject(int item);          // removes the row of an item
    void Arrange();                       // sets the length of the content and the positions of all rows
    void ArrangeWithoutMoving(int item);  // also scrolls so that this item stays where it is on the screen
    void SetRowPosition(int item, Platform::RectTransform& row) const;
    void SetState(ScrollRectMouseStatus state, const Platform::PointerRecord& event);

    const int m_axis;  // of scrolling: 0 horizontal, 1 vertical
    ScrollRectMouseStatus m_currentMouseState = ScrollRectMouseStatus::None;
    struct {
        int item = -1;
        Row row;
    } m_dragged;                 // see OnDraggingItemIndex()
    Vec2 m_originalPosition{0};  // position of the content in the prefab
    int m_totalCount = 0;
    int m_itemsPerLine = 1;
    // Offset from line 0 at which the content starts. 0 except in endless lists, whose content covers only
    // the surroundings of the view.
    float m_contentOffset = 0;
    Vec2 m_cellSize{0}, m_contentSpacing{0};
    Lines m_lines;
    Platform::Weak<Platform::LayoutGroup> m_layout;
    Platform::Ref<Platform::SceneObject> m_template;
    std::map<int, Platform::Ref<Platform::SceneObject>> m_rows;                    // by item
    MemoryPool<Platform::Ref<Platform::SceneObject>> m_childPool{/*maxSize=*/10};  // removed rows, for reuse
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
