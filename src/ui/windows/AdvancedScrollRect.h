#pragma once
#include <map>

#include "engine/kernel/MemoryPool.h"
#include "events/SafeAction.h"
#include "platform/canvas/Layout.h"
#include "platform/pointer/ScrollRect.h"

namespace EngineCore {

// Where the finger is that drags a list.
enum class ScrollRectMouseStatus { None, BeginDrag, Draging, ReEnterScrollRect, ExitScrollRect, EndDrag };

// A list of any length that has only as many rows as are seen. Its content may have a grid or a line layout,
// whose padding, alignment and spacing count, and one child: what all rows are copies of. In a grid all are
// of one size; elsewhere each is as long as it wants to be once it shows its item. Whoever owns the list says
// what that is:
//
//     list->OnAddChildItem = Bind<&MailUILogic::ShowMail>(this);
//     list->OnInit();
//     list->SetTotalCount(mails.size());
class AdvancedScrollRect : public Platform::ScrollRect {
public:
    using Row = Platform::Weak<Platform::SceneObject>;

    SafeAction<int /*item*/, Row> OnAddChildItem;     // a row is to show it
    SafeAction<int /*item*/, Row> OnDeleteChildItem;  // it shows it no longer
    SafeAction<int /*item*/, Row> OnDragItem;         // a finger drags it
    // Where rows come from and go to; an owner may have his own.
    SafeFunc<Row> CreateGameObjectHandler = Platform::Bind<&AdvancedScrollRect::AddChild>(this);
    SafeAction<Row> DeleteGameObjectHandler = Platform::Bind<&AdvancedScrollRect::DeleteChild>(this);

    // Each change, but for the dragging itself. Beside its view the list rests, so that an item can be
    // dragged elsewhere.
    SafeAction<ScrollRectMouseStatus, const Platform::PointerRecord&> OnMouseStateChanged;
    SafeAction<const Platform::PointerRecord&> OnScrollRectDragging;              // each step on its view
    SafeAction<const Platform::PointerRecord&> OnMouseExitScrollRectAndDragging;  // ... and beside it
    SafeAction<> OnContentAnchoredPositionChanged;

    bool reverseDirection = false;  // it grows upwards, or to the left
    float rubberScale = 1;          // how far it gives way beyond its ends; 0: not at all
    // A list that can be pushed sideways, too, is brought back to its authored place by a refill, or to 0:
    // 1 in x, -1 in y.
    int directionSign = 0;
    bool UseChildPool = true;  // rows that nobody sees wait to be used again

    Row AddChild();
    void DeleteChild(Row row);

    void OnInit();  // once, before all else
    int TotalCount() const { return m_totalCount; }
    void SetTotalCount(int count);       // below 0: it has no end, nor a beginning
    void RefillCells(int startIdx = 0);  // fills all rows anew, from that item on
    void RefreshCells();                 // what the items show has changed
    void ClearCells();

    // Of those that are there now; the last one is counted.
    int ItemStartIndex() const { return m_rows.empty() ? 0 : m_rows.begin()->first; }
    int ItemEndIndex() const { return m_rows.empty() ? -1 : m_rows.rbegin()->first; }
    bool IsMoveToStart() const;  // nothing lies before what is seen
    bool IsMoveToEnd() const;
    Platform::Weak<Platform::RectTransform> GetChildByRealIndex(int item) const;  // none when it isn't seen

    // One that is empty, or has no end, is in its middle.
    Platform::Vec2 NormalizedPosition() const override {
        return m_totalCount > 0 ? ScrollRect::NormalizedPosition() : Platform::Vec2(0.5f);
    }

    // What the finger holds that drags the list; -1 and none: nothing.
    int OnDraggingItemIndex() const { return m_held.item; }
    Row OnDraggingGameObject() const { return m_held.row; }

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

    // Lines of the usual length, but for those that were seen to be longer or shorter.
    struct Lines {
        float usual = 1, spacing = 0;
        std::map<int, float> others;

        float PlaceOf(int line) const;  // from line 0 on
        int At(float place) const;
        bool Learn(int line, float length);  // whether that is news
    };

    bool IsEndless() const { return m_totalCount < 0; }
    void MeasureTemplate();
    bool MeasureRows();  // whether one is longer or shorter than was thought
    // How much of the list lies before its view, and behind.
    float Before() const;
    float Behind() const;
    float PaddingBefore() const;
    void UpdateItems();
    void InstantiateNextItem(int item);
    void ReturnObject(int item);
    void Arrange();            // the content's length, and the rows on it
    void Arrange(int atRest);  // ... so that this item stays where it is seen
    void Place(int item, Platform::RectTransform& row) const;
    void Tell(ScrollRectMouseStatus state, const Platform::PointerRecord& event);

    const int m_axis;  // along which it grows: 0 to the right, 1 down
    ScrollRectMouseStatus m_currentMouseState = ScrollRectMouseStatus::None;
    struct {
        int item = -1;
        Row row;
    } m_held;
    Vec2 m_authoredPlace{0};  // of the content
    int m_totalCount = 0;
    int m_inLine = 1;    // items side by side
    float m_origin = 0;  // of an endless list: where in it the content begins now
    Vec2 m_cell{0}, m_contentSpacing{0};
    Lines m_lines;
    Platform::Weak<Platform::LayoutGroup> m_layout;
    Platform::Ref<Platform::SceneObject> m_template;
    std::map<int, Platform::Ref<Platform::SceneObject>> m_rows;
    MemoryPool<Platform::Ref<Platform::SceneObject>> m_childPool{10};
};

class AdvancedVerticalScrollRect final : public AdvancedScrollRect {
public:
    AdvancedVerticalScrollRect() : AdvancedScrollRect(1) { horizontal = false; }
};
class AdvancedHorizontalScrollRect final : public AdvancedScrollRect {
public:
    AdvancedHorizontalScrollRect() : AdvancedScrollRect(0) { vertical = false; }
};

}  // namespace EngineCore
