#pragma once
#include <map>

#include "engine/kernel/MemoryPool.h"
#include "events/SafeAction.h"
#include "platform/pointer/ScrollRect.h"

namespace EngineCore {

// Where the finger is that drags a list.
enum class ScrollRectMouseStatus { None, BeginDrag, Draging, ReEnterScrollRect, ExitScrollRect, EndDrag };

// A list of any length that has only as many rows as are seen. Its content has the full size, a grid or a
// line layout that says how large a row is, and one child: what all rows are copies of. Whoever owns the list
// says what each shows:
//
//     list->OnAddChildItem = Bind<&MailUILogic::ShowMail>(this);
//     list->OnInit();
//     list->SetTotalCount(mails.size());
class AdvancedScrollRect : public Platform::ScrollRect {
public:
    SafeAction<int /*item*/, Platform::Weak<Platform::SceneObject>> OnAddChildItem;  // a row is to show it
    SafeAction<int /*item*/, Platform::Weak<Platform::SceneObject>>
        OnDeleteChildItem;                                                       // it shows it no longer
    SafeAction<int /*item*/, Platform::Weak<Platform::SceneObject>> OnDragItem;  // a finger drags it

    // Each change, but for the dragging itself. Beside its view the list rests, so that an item can be
    // dragged elsewhere.
    SafeAction<ScrollRectMouseStatus, const Platform::PointerRecord&> OnMouseStateChanged;
    SafeAction<const Platform::PointerRecord&> OnScrollRectDragging;              // each step on its view
    SafeAction<const Platform::PointerRecord&> OnMouseExitScrollRectAndDragging;  // ... and beside it

    void OnInit();  // once, before all else
    int TotalCount() const { return m_totalCount; }
    void SetTotalCount(int count);
    void RefillCells(int startIdx = 0);  // fills all rows anew, from that item on
    void RefreshCells();                 // what the items show has changed
    void ClearCells();

    // Of those that are there now; the last one is counted.
    int ItemStartIndex() const { return m_rows.empty() ? 0 : m_rows.begin()->first; }
    int ItemEndIndex() const { return m_rows.empty() ? -1 : m_rows.rbegin()->first; }
    bool IsMoveToStart() const;  // nothing lies before what is seen
    bool IsMoveToEnd() const;
    Platform::Weak<Platform::RectTransform> GetChildByRealIndex(int item) const;  // none when it isn't seen

    void OnBeginDrag(const Platform::PointerRecord& event) override;
    void OnDrag(const Platform::PointerRecord& event) override;
    void OnEndDrag(const Platform::PointerRecord& event) override;

protected:
    explicit AdvancedScrollRect(int axis) : m_axis(axis) {}
    void LateUpdate() override;

private:
    using Vec2 = Platform::Vec2;

    void MeasureRows();
    // How much of the list lies before its view, and behind.
    float Before() const;
    float Behind() const;
    void Tell(ScrollRectMouseStatus state, const Platform::PointerRecord& event);
    void UpdateItems();
    void Add(int item);
    void GiveBack(int item);

    const int m_axis;  // along which it grows: 0 to the right, 1 down
    ScrollRectMouseStatus m_mouseState = ScrollRectMouseStatus::None;
    int m_totalCount = 0;
    int m_inLine = 1;  // items side by side
    Vec2 m_cell{0}, m_spacing{0};
    Platform::Ref<Platform::SceneObject> m_template;
    std::map<int, Platform::Ref<Platform::SceneObject>> m_rows;
    MemoryPool<Platform::Ref<Platform::SceneObject>> m_idle{10};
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
