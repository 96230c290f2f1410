#include "platform/canvas/Layout.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <unordered_map>

#include "platform/Log.h"
#include "platform/SceneObject.h"
#include "platform/canvas/CanvasBatcher.h"

namespace Platform {

REGISTER_COMPONENT(LayoutElement)
REGISTER_COMPONENT(HorizontalLayout)
REGISTER_COMPONENT(VerticalLayout)
REGISTER_COMPONENT(GridLayout)
REGISTER_COMPONENT(SizeFitter)

// A layout group is a component that arranges the children of its object in a row, a column or a grid. Sizes
// are requested from the bottom up: a group requests what its children need together. Then positions and
// sizes are set from the top down. Both happen for each axis separately: 0 is horizontal, 1 vertical.
// A size fitter gives its own object the size that the object requests.

namespace {

// The object's component of this class; null if there is none or it is inactive.
template <class T>
T* Active(const SceneObject* object) {
    auto* found = object ? object->Get<T>().Get() : nullptr;
    return found && found->IsActive() ? found : nullptr;
}

// The minimum or preferred size that an object requests, or its flexible size: a weight for sharing free
// space. If several of its components request one, the highest priority counts, then the largest value.
float RequestedSize(const SceneObject& object, int axis, float LayoutSizes::*which) {
    float size = 0;
    int priority = -1;
    for (auto& component : object.Components()) {
        if (!component || !component->IsActive()) continue;
        auto* provider = As<HasLayoutSizes>(component.Raw());
        if (!provider || provider->LayoutPriority() < priority) continue;
        float requested = provider->GetLayoutSizes(axis).*which;
        if (requested < 0) continue;  // not set
        size = provider->LayoutPriority() > priority ? requested : std::max(size, requested);
        priority = provider->LayoutPriority();
    }
    return size;
}

bool IsIgnored(const SceneObject& object) {
    auto* element = Active<LayoutElement>(&object);
    return element && element->ignore;
}

int DivideRoundingUp(int dividend, int divisor) { return (dividend + divisor - 1) / divisor; }

}  // namespace

float Layout::MinSize(const SceneObject& o, int axis) { return RequestedSize(o, axis, &LayoutSizes::min); }
float Layout::PreferredSize(const SceneObject& o, int axis) {
    return std::max(MinSize(o, axis), RequestedSize(o, axis, &LayoutSizes::preferred));
}
float Layout::FlexibleSize(const SceneObject& o, int axis) {
    return RequestedSize(o, axis, &LayoutSizes::flexible);
}

// Queue of objects whose layout group or size fitter must run, the deepest first. If a group then requests
// another size than before and the group above it uses that size, that one runs instead and lays out both.
class LayoutQueue {
public:
    static void Add(SceneObject& object) {
        int depth = 0;
        for (auto* o = object.Parent().Get(); o; o = o->Parent().Get()) ++depth;
        queue[{-depth, &object}] = &object;
    }

    // Call when the children of a group, or the sizes that they request, have changed.
    static void MarkGroupDirty(SceneObject& object) {
        auto* group = Active<LayoutGroup>(&object);
        if (!group) return;
        group->m_arrangementDirty[0] = group->m_arrangementDirty[1] = true;
        Add(object);
        // The requests of the groups above include this one, so they are outdated, too. Stop at a request
        // that is already dirty: those above it are dirty as well, or don't depend on it.
        for (auto* o = &object; (group = Active<LayoutGroup>(o)); o = o->Parent().Get()) {
            if (group->m_requestDirty[0] && group->m_requestDirty[1]) break;
            group->m_requestDirty[0] = group->m_requestDirty[1] = true;
        }
    }

    // Call when an object was resized.
    static void OnResized(const SceneObject& object) {
        if (GroupAbove(object)) MarkGroupDirty(*object.Parent());
    }

    // Call when the size that an object requests may have changed.
    static void OnRequestChanged(const SceneObject& object) {
        auto* group = GroupAbove(object);
        if (!group) return;
        auto* element = Active<LayoutElement>(&object);
        auto isAffected = [&](int axis) {
            bool hasFixedRequest = element && element->preferred[axis] >= 0;
            return group->UsesRequestedSizes(axis) && !hasFixedRequest;
        };
        if (isAffected(0) || isAffected(1)) MarkGroupDirty(*object.Parent());
    }

    static void Run() {
        constexpr int maxPasses = 20;
        std::unordered_map<const Object*, int> passes;
        while (!queue.empty()) {
            auto next = queue.begin();
            auto key = next->first;
            Ref<SceneObject> object = next->second.Get();
            queue.erase(next);
            if (!object || !object->IsActive() || !object->GetRect()) continue;
            if (++passes[object.Raw()] > maxPasses) {
                DebugUtil::LogError("layout of ", object->Name(), ": its sizes keep changing");
                continue;
            }
            // Resizing the object's children may have queued it again, although it is up to date.
            if (LayOut(*object)) queue.erase(key);
        }
    }

private:
    // The group that lays out an object; null if there is none.
    static LayoutGroup* GroupAbove(const SceneObject& object) {
        auto* group = Active<LayoutGroup>(object.Parent().Get());
        return group && !IsIgnored(object) ? group : nullptr;
    }

    // Returns false if it left the object to the group above, because the requested size has changed.
    static bool LayOut(SceneObject& object) {
        auto* group = Active<LayoutGroup>(&object);
        auto* above = GroupAbove(object);
        for (int axis : {0, 1}) {
            if (group) {
                auto requested = group->GetLayoutSizes(axis);
                if (std::exchange(group->m_requestedAtLastLayout[axis], requested) != requested && above &&
                    above->UsesRequestedSizes(axis)) {
                    MarkGroupDirty(*object.Parent());
                    return false;
                }
            }
            ArrangeTree(object, axis);
        }
        return true;
    }

    // Runs the object's size fitter and, if it is dirty, its group. After the group, does the same for the
    // children.
    static void ArrangeTree(SceneObject& object, int axis) {
        if (auto* fitter = Active<SizeFitter>(&object)) fitter->Apply(axis);
        auto* group = Active<LayoutGroup>(&object);
        if (!group || !group->m_arrangementDirty[axis]) return;
        group->m_arrangementDirty[axis] = false;
        ++Canvas::frameCounts.layoutsRun;
        Guarded(object.Name(), [&] { group->Arrange(axis); });
        for (auto& child : object.Children())
            if (child && child->IsActive()) ArrangeTree(*child, axis);
    }

    // By negative depth in the object tree, so that the deepest come first.
    static inline std::map<std::pair<int, const SceneObject*>, Weak<SceneObject>> queue;
};

namespace {
// Subscribes to changes of children and sizes in the object tree.
const bool isSubscribed = [] {
    SceneObject::onChildrenChanged = [](SceneObject& parent) {
        LayoutQueue::MarkGroupDirty(parent);
        // The object tree has only this one callback, so it also tells the canvas to list its graphics again.
        if (auto* batcher = CanvasBatcher::Of(parent)) batcher->MarkTreeDirty();
    };
    RectTransform::onSizeChanged = [](SceneObject& object) { LayoutQueue::OnResized(object); };
    return true;
}();
}  // namespace

void Layout::MarkDirty(SceneObject& object) {
    if (Active<SizeFitter>(&object)) LayoutQueue::Add(object);
    LayoutQueue::OnRequestChanged(object);
}
void Layout::UpdateDirty() { LayoutQueue::Run(); }

void LayoutElement::SetPreferred(int axis, float size) {
    if (std::exchange(preferred[axis], size) != size && IsActive()) MarkDirty();
}
void LayoutElement::MarkDirty() {
    Layout::MarkDirty(*Owner());
    // Layout::MarkDirty() skips the group above if this element fixes the object's size or excludes it from
    // the layout. But if the element has only just begun to do so, the group must apply that.
    if (auto* parent = Owner()->Parent().Get()) LayoutQueue::MarkGroupDirty(*parent);
}
void LayoutElement::OnEnable() { MarkDirty(); }
void LayoutElement::OnDisable() { MarkDirty(); }
void LayoutElement::VisitFields(FieldVisitor& fields) {
    fields("ignore", ignore);
    fields("min", min);
    fields("preferred", preferred);
    fields("flexible", flexible);
}

void Padding::VisitFields(FieldVisitor& fields) {
    fields("left", left);
    fields("right", right);
    fields("top", top);
    fields("bottom", bottom);
}

void LayoutGroup::MarkDirty() {
    if (!IsActive()) return;
    LayoutQueue::MarkGroupDirty(*Owner());
    LayoutQueue::OnRequestChanged(*Owner());
}
void LayoutGroup::OnEnable() { MarkDirty(); }
void LayoutGroup::OnDisable() { LayoutQueue::OnRequestChanged(*Owner()); }
void LayoutGroup::OnRectChanged() { LayoutQueue::MarkGroupDirty(*Owner()); }

LayoutSizes LayoutGroup::GetLayoutSizes(int axis) {
    if (std::exchange(m_requestDirty[axis], false)) m_requested[axis] = Measure(axis);
    return m_requested[axis];
}

std::vector<RectTransform*> LayoutGroup::ArrangedChildren() const {
    std::vector<RectTransform*> arranged;
    for (auto& child : Owner()->Children())
        if (child && child->IsActive() && !IsIgnored(*child))
            if (auto* rect = child->GetRect().Get()) arranged.push_back(rect);
    return arranged;
}

// 0: left or top, 0.5: centred, 1: right or bottom.
float LayoutGroup::AlignmentFactor(int axis) const {
    int index = static_cast<int>(alignment);  // row by row from the upper left, three in each row
    return static_cast<float>(axis ? index / 3 : index % 3) * 0.5f;
}
float LayoutGroup::ContentStart(int axis, float contentSize) const {
    return padding.Before(axis) +
           (GetRect()->Size()[axis] - padding.Both(axis) - contentSize) * AlignmentFactor(axis);
}

void LayoutGroup::SetSpan(RectTransform& child, int axis, float start, float size) {
    constexpr Vec2 upperLeft(0, 1);
    if (child.AnchorMin() != upperLeft || child.AnchorMax() != upperLeft) {
        Vec2 oldSize = child.Size();  // SizeDelta() is the size only if the anchors are equal
        child.SetAnchorMin(upperLeft);
        child.SetAnchorMax(upperLeft);
        child.SetSizeDelta(oldSize);
    }
    Vec2 sizes = child.SizeDelta();
    sizes[axis] = size;
    child.SetSizeDelta(sizes);
    Vec2 position = child.AnchoredPosition();
    position[axis] = axis ? -start - size * (1 - child.Pivot().y) : start + size * child.Pivot().x;
    child.SetAnchoredPosition(position);
}

void LayoutGroup::VisitFields(FieldVisitor& fields) {
    fields("padding", padding);
    fields("alignment", alignment);
}

LayoutSizes LineLayout::SizesOf(const RectTransform& child, int axis) const {
    auto& object = *child.Owner();
    LayoutSizes sizes;
    if (UsesRequestedSizes(axis))
        sizes = {Layout::MinSize(object, axis), Layout::PreferredSize(object, axis),
                 Layout::FlexibleSize(object, axis)};
    else
        sizes = {child.Size()[axis], child.Size()[axis], 0};
    if (axis ? expandHeight : expandWidth) sizes.flexible = std::max(sizes.flexible, 1.0f);
    return sizes;
}

LayoutSizes LineLayout::Measure(int axis) {
    LayoutSizes total{0, 0, 0};
    auto children = ArrangedChildren();
    for (auto* child : children) {
        auto sizes = SizesOf(*child, axis);
        for (auto size : {&LayoutSizes::min, &LayoutSizes::preferred, &LayoutSizes::flexible})
            total.*size = axis == m_mainAxis ? total.*size + sizes.*size : std::max(total.*size, sizes.*size);
    }
    float emptySpace = padding.Both(axis);
    if (axis == m_mainAxis && !children.empty())
        emptySpace += spacing * static_cast<float>(children.size() - 1);
    total.min += emptySpace;
    total.preferred = std::max(total.min, total.preferred + emptySpace);
    return total;
}

void LineLayout::Arrange(int axis) {
    float size = GetRect()->Size()[axis], inner = size - padding.Both(axis);
    // Resizes the child to the available space, or aligns it there without resizing it.
    auto arrangeChild = [&](RectTransform& child, float start, float available) {
        float childSize = child.Size()[axis];
        if (UsesRequestedSizes(axis))
            SetSpan(child, axis, start, available);
        else
            SetSpan(child, axis, start + (available - childSize) * AlignmentFactor(axis), childSize);
    };
    auto children = ArrangedChildren();
    if (axis != m_mainAxis) {  // across the line: the children don't share the space
        for (auto* child : children) {
            auto sizes = SizesOf(*child, axis);
            float wanted = sizes.flexible > 0 ? inner : sizes.preferred;
            float available = std::max(sizes.min, std::min(inner, wanted));
            arrangeChild(*child, ContentStart(axis, available), available);
        }
        return;
    }
    auto total = GetLayoutSizes(axis);
    float position = padding.Before(axis), freeSpace = size - total.preferred;
    float spacePerWeight = 0;  // `flexible` is a child's weight when free space is shared
    if (freeSpace > 0) {
        if (total.flexible > 0)
            spacePerWeight = freeSpace / total.flexible;
        else
            position = ContentStart(axis, total.preferred - padding.Both(axis));
    }
    // 0: all children have their minimum size, 1: their preferred size. In between if space is short.
    float minToPreferred = total.preferred > total.min
                               ? std::clamp((size - total.min) / (total.preferred - total.min), 0.0f, 1.0f)
                               : 1;
    for (auto* child : children) {
        auto sizes = SizesOf(*child, axis);
        float available =
            std::lerp(sizes.min, sizes.preferred, minToPreferred) + sizes.flexible * spacePerWeight;
        arrangeChild(*child, position, available);
        position += available + spacing;
    }
}

void LineLayout::VisitFields(FieldVisitor& fields) {
    LayoutGroup::VisitFields(fields);
    fields("spacing", spacing);
    fields("controlWidth", controlWidth);
    fields("controlHeight", controlHeight);
    fields("expandWidth", expandWidth);
    fields("expandHeight", expandHeight);
}

int GridLayout::CellsThatFit(int axis) const {
    constexpr float tolerance = 0.001f;  // against rounding errors
    float available = GetRect()->Size()[axis] - padding.Both(axis) + spacing[axis] + tolerance;
    return std::max(1, static_cast<int>(available / (cellSize[axis] + spacing[axis])));
}

LayoutSizes GridLayout::Measure(int axis) {
    int childCount = static_cast<int>(ArrangedChildren().size()), fixedCount = std::max(count, 1);
    int minCount, preferredCount;  // of columns (axis 0) or rows (axis 1)
    bool isFixed = constraint == (axis ? Constraint::FixedRows : Constraint::FixedColumns);
    if (isFixed)
        minCount = preferredCount = fixedCount;
    else if (constraint != Constraint::Flexible)  // the count along the other axis is fixed
        minCount = preferredCount = DivideRoundingUp(childCount, fixedCount);
    else if (axis)
        minCount = preferredCount = DivideRoundingUp(childCount, CellsThatFit(0));
    else  // preferably as many columns as rows
        minCount = 1, preferredCount = static_cast<int>(std::ceil(std::sqrt(static_cast<float>(childCount))));
    auto sizeOf = [&](int cellCount) {
        return padding.Both(axis) + static_cast<float>(cellCount) * (cellSize[axis] + spacing[axis]) -
               spacing[axis];
    };
    return {.min = sizeOf(minCount), .preferred = sizeOf(preferredCount)};
}

void GridLayout::Arrange(int axis) {
    auto children = ArrangedChildren();
    if (children.empty()) return;
    int childCount = static_cast<int>(children.size()), fixedCount = std::max(count, 1);
    int columns = 1, rows = 1;
    if (constraint == Constraint::FixedColumns)
        columns = fixedCount, rows = DivideRoundingUp(childCount, fixedCount);
    else if (constraint == Constraint::FixedRows)
        rows = fixedCount, columns = DivideRoundingUp(childCount, fixedCount);
    else
        columns = CellsThatFit(0), rows = CellsThatFit(1);
    // The children fill the grid line by line. A line is a row, or a column if columnByColumn is set.
    int perLine = columnByColumn ? rows : columns;
    int lines = DivideRoundingUp(childCount, perLine);
    bool isAxisAlongLine = columnByColumn == (axis == 1);
    // Number of columns (axis 0) or rows (axis 1) that contain children: the alignment ignores empty ones.
    int used = std::min(axis ? rows : columns, isAxisAlongLine ? childCount : lines);
    float step = cellSize[axis] + spacing[axis];
    float start = ContentStart(axis, static_cast<float>(used) * step - spacing[axis]);
    for (int i = 0; i < childCount; ++i) {
        int columnOrRow = isAxisAlongLine ? i % perLine : i / perLine;
        SetSpan(*children[i], axis, start + step * static_cast<float>(columnOrRow), cellSize[axis]);
    }
}

void GridLayout::VisitFields(FieldVisitor& fields) {
    LayoutGroup::VisitFields(fields);
    fields("cellSize", cellSize);
    fields("spacing", spacing);
    fields("columnByColumn", columnByColumn);
    fields("constraint", constraint);
    fields("count", count);
}

void SizeFitter::SetFit(int axis, Fit fit) {
    (axis ? vertical : horizontal) = fit;
    if (IsActive()) LayoutQueue::Add(*Owner());
}
void SizeFitter::Apply(int axis) {
    Fit fit = axis ? vertical : horizontal;
    if (fit == Fit::Unconstrained) return;
    auto& object = *Owner();
    GetRect()->SetSize(axis,
                       fit == Fit::Min ? Layout::MinSize(object, axis) : Layout::PreferredSize(object, axis));
}
void SizeFitter::OnEnable() { LayoutQueue::Add(*Owner()); }
void SizeFitter::OnRectChanged() {
    if (IsActive()) LayoutQueue::Add(*Owner());
}
void SizeFitter::VisitFields(FieldVisitor& fields) {
    fields("horizontal", horizontal);
    fields("vertical", vertical);
}

}  // namespace Platform
