#include "platform/canvas/Layout.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <unordered_map>

#include "platform/Log.h"
#include "platform/SceneObject.h"
#include "platform/canvas/CanvasPicture.h"

namespace Platform {

REGISTER_COMPONENT(LayoutElement)
REGISTER_COMPONENT(HorizontalLayout)
REGISTER_COMPONENT(VerticalLayout)
REGISTER_COMPONENT(GridLayout)
REGISTER_COMPONENT(SizeFitter)

namespace {

template <class T>
T* Active(const SceneObject* object) {
    auto* found = object ? object->Get<T>().Get() : nullptr;
    return found && found->IsActive() ? found : nullptr;
}

// One of the three sizes that an object requests, combined from all its components.
float RequestedSize(const SceneObject& object, int axis, float LayoutSizes::*which) {
    float size = 0;
    int priority = -1;
    for (auto& component : object.Components()) {
        if (!component || !component->IsActive()) continue;
        auto* provider = As<HasLayoutSizes>(component.Raw());
        if (!provider || provider->LayoutPriority() < priority) continue;
        float own = provider->GetLayoutSizes(axis).*which;
        if (own < 0) continue;
        size = provider->LayoutPriority() > priority ? own : std::max(size, own);
        priority = provider->LayoutPriority();
    }
    return size;
}

bool IsIgnored(const SceneObject& object) {
    auto* element = Active<LayoutElement>(&object);
    return element && element->ignore;
}

}  // namespace

float Layout::MinSize(const SceneObject& o, int axis) { return RequestedSize(o, axis, &LayoutSizes::min); }
float Layout::PreferredSize(const SceneObject& o, int axis) {
    return std::max(MinSize(o, axis), RequestedSize(o, axis, &LayoutSizes::preferred));
}
float Layout::FlexibleSize(const SceneObject& o, int axis) {
    return RequestedSize(o, axis, &LayoutSizes::flexible);
}

// Queue of dirty layout groups and fitters, deepest first. A group marks its parent only if the size that it
// requests itself has changed, so a box of fixed size stops the propagation.
class LayoutQueue {
public:
    static void Add(SceneObject& object) {
        int depth = 0;
        for (auto* o = object.Parent().Get(); o; o = o->Parent().Get()) ++depth;
        dirty[{-depth, &object}] = &object;
    }

    // Call when the children of a group, or the sizes that they request, have changed.
    static void MarkGroup(SceneObject& object) {
        auto* group = Active<LayoutGroup>(&object);
        if (!group) return;
        group->m_positionsDirty[0] = group->m_positionsDirty[1] = true;
        Add(object);
        // Drop the cached sizes of all groups above, so that they are right even before the layout runs.
        for (auto* o = &object;
             (group = Active<LayoutGroup>(o)) && !(group->m_sizesDirty[0] && group->m_sizesDirty[1]);
             o = o->Parent().Get())
            group->m_sizesDirty[0] = group->m_sizesDirty[1] = true;
    }

    // Call when an object requests another size (isRequest is true) or was resized (false).
    static void MarkParentGroup(const SceneObject& object, bool isRequest) {
        auto* parent = object.Parent().Get();
        auto* group = Active<LayoutGroup>(parent);
        if (!group || IsIgnored(object)) return;
        auto* element = Active<LayoutElement>(&object);
        for (int axis : {0, 1}) {
            if (isRequest && (!group->ControlsSize(axis) || (element && element->preferred[axis] >= 0)))
                continue;
            MarkGroup(*parent);
            return;
        }
    }

    static void Run() {
        std::unordered_map<const Object*, int> passes;
        while (!dirty.empty()) {
            auto next = dirty.begin();
            auto key = next->first;
            Ref<SceneObject> object = next->second.Get();
            dirty.erase(next);
            if (!object || !object->IsActive() || !object->GetRect()) continue;
            if (++passes[object.Raw()] > 20) {
                DebugUtil::LogError("layout of ", object->Name(), ": its sizes keep changing");
                continue;
            }
            // Resized children may have marked the object again, but it is up to date.
            if (LayOut(*object)) dirty.erase(key);
        }
    }

private:
    // Returns false if the requested size has changed: the group above must run first.
    static bool LayOut(SceneObject& object) {
        auto* group = Active<LayoutGroup>(&object);
        auto* above = Active<LayoutGroup>(object.Parent().Get());
        for (int axis : {0, 1}) {
            if (group) {
                auto now = group->GetLayoutSizes(axis);
                if (std::exchange(group->m_reported[axis], now) != now && above &&
                    above->ControlsSize(axis) && !IsIgnored(object)) {
                    MarkGroup(*object.Parent());
                    return false;
                }
            }
            PlaceChildren(object, axis);
        }
        return true;
    }

    static void PlaceChildren(SceneObject& object, int axis) {
        if (auto* fitter = Active<SizeFitter>(&object)) fitter->Apply(axis);
        auto* group = Active<LayoutGroup>(&object);
        if (!group || !group->m_positionsDirty[axis]) return;
        group->m_positionsDirty[axis] = false;
        ++Canvas::frame.layoutsRun;
        Guarded(object.Name(), [&] { group->Place(axis); });
        for (auto& child : object.Children())
            if (child && child->IsActive()) PlaceChildren(*child, axis);
    }

    static inline std::map<std::pair<int, const SceneObject*>, Weak<SceneObject>> dirty;
};

namespace {
// Subscribes to changes of children and sizes in the object tree.
const bool listening = [] {
    SceneObject::onChildrenChanged = [](SceneObject& parent) {
        LayoutQueue::MarkGroup(parent);
        if (auto* picture = CanvasPicture::Of(parent)) picture->MarkOrder();
    };
    RectTransform::onSizeChanged = [](SceneObject& object) { LayoutQueue::MarkParentGroup(object, false); };
    return true;
}();
}  // namespace

void Layout::Mark(SceneObject& object) {
    if (Active<SizeFitter>(&object)) LayoutQueue::Add(object);
    LayoutQueue::MarkParentGroup(object, true);
}
void Layout::RunMarked() { LayoutQueue::Run(); }

void LayoutElement::SetPreferred(int axis, float size) {
    if (std::exchange(preferred[axis], size) == size || !IsActive()) return;
    OnEnable();
}
void LayoutElement::OnEnable() {
    Layout::Mark(*Owner());
    if (auto* parent = Owner()->Parent().Get()) LayoutQueue::MarkGroup(*parent);
}
void LayoutElement::OnDisable() { OnEnable(); }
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

void LayoutGroup::Mark() {
    if (IsActive()) OnEnable();
}
void LayoutGroup::OnEnable() {
    LayoutQueue::MarkGroup(*Owner());
    LayoutQueue::MarkParentGroup(*Owner(), true);
}
void LayoutGroup::OnDisable() { LayoutQueue::MarkParentGroup(*Owner(), true); }
void LayoutGroup::OnRectChanged() { LayoutQueue::MarkGroup(*Owner()); }

LayoutSizes LayoutGroup::GetLayoutSizes(int axis) {
    if (std::exchange(m_sizesDirty[axis], false)) m_requested[axis] = Measure(axis);
    return m_requested[axis];
}

std::vector<RectTransform*> LayoutGroup::ArrangedChildren() const {
    std::vector<RectTransform*> placed;
    for (auto& child : Owner()->Children())
        if (child && child->IsActive() && !IsIgnored(*child))
            if (auto* rect = child->GetRect().Get()) placed.push_back(rect);
    return placed;
}

float LayoutGroup::Share(int axis) const {
    int index = static_cast<int>(alignment);
    return static_cast<float>(axis ? index / 3 : index % 3) * 0.5f;
}
float LayoutGroup::Start(int axis, float contents) const {
    return padding.Before(axis) + (GetRect()->Size()[axis] - padding.Both(axis) - contents) * Share(axis);
}

void LayoutGroup::Put(RectTransform& child, int axis, float start, float size) {
    constexpr Vec2 upperLeft(0, 1);
    if (child.AnchorMin() != upperLeft || child.AnchorMax() != upperLeft) {
        Vec2 before = child.Size();
        child.SetAnchorMin(upperLeft);
        child.SetAnchorMax(upperLeft);
        child.SetSizeDelta(before);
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
    if (ControlsSize(axis))
        sizes = {Layout::MinSize(object, axis), Layout::PreferredSize(object, axis),
                 Layout::FlexibleSize(object, axis)};
    else
        sizes = {child.Size()[axis], child.Size()[axis], 0};
    if (axis ? expandHeight : expandWidth) sizes.flexible = std::max(sizes.flexible, 1.0f);
    return sizes;
}

LayoutSizes LineLayout::Measure(int axis) {
    LayoutSizes all{0, 0, 0};
    auto children = ArrangedChildren();
    for (auto* child : children) {
        auto one = SizesOf(*child, axis);
        for (auto size : {&LayoutSizes::min, &LayoutSizes::preferred, &LayoutSizes::flexible})
            all.*size = axis == m_along ? all.*size + one.*size : std::max(all.*size, one.*size);
    }
    float around = padding.Both(axis);
    if (axis == m_along && !children.empty()) around += spacing * static_cast<float>(children.size() - 1);
    all.min += around;
    all.preferred = std::max(all.min, all.preferred + around);
    return all;
}

void LineLayout::Place(int axis) {
    float size = GetRect()->Size()[axis], inner = size - padding.Both(axis);
    auto place = [&](RectTransform& child, float start, float room) {
        float own = child.Size()[axis];
        if (ControlsSize(axis))
            Put(child, axis, start, room);
        else
            Put(child, axis, start + (room - own) * Share(axis), own);
    };
    auto children = ArrangedChildren();
    if (axis != m_along) {
        for (auto* child : children) {
            auto sizes = SizesOf(*child, axis);
            float most = sizes.flexible > 0 ? inner : sizes.preferred;
            float room = std::max(sizes.min, std::min(inner, most));
            place(*child, Start(axis, room), room);
        }
        return;
    }
    auto all = GetLayoutSizes(axis);
    float at = padding.Before(axis), more = size - all.preferred, perFlexible = 0;
    if (more > 0) {
        if (all.flexible > 0)
            perFlexible = more / all.flexible;
        else
            at = Start(axis, all.preferred - padding.Both(axis));
    }
    float share =
        all.preferred > all.min ? std::clamp((size - all.min) / (all.preferred - all.min), 0.0f, 1.0f) : 1;
    for (auto* child : children) {
        auto sizes = SizesOf(*child, axis);
        float room = std::lerp(sizes.min, sizes.preferred, share) + sizes.flexible * perFlexible;
        place(*child, at, room);
        at += room + spacing;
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

int GridLayout::Fitting(int axis) const {
    float room = GetRect()->Size()[axis] - padding.Both(axis) + spacing[axis] + 0.001f;
    return std::max(1, static_cast<int>(room / (cellSize[axis] + spacing[axis])));
}

namespace {
int Lines(int cells, int perLine) { return (cells + perLine - 1) / std::max(perLine, 1); }
}  // namespace

LayoutSizes GridLayout::Measure(int axis) {
    int cells = static_cast<int>(ArrangedChildren().size()), fixed = std::max(count, 1), least, most;
    bool isFixed = constraint == (axis ? Constraint::FixedRows : Constraint::FixedColumns);
    if (isFixed)
        least = most = fixed;
    else if (constraint != Constraint::Flexible)
        least = most = Lines(cells, fixed);
    else if (axis)
        least = most = Lines(cells, Fitting(0));
    else
        least = 1, most = static_cast<int>(std::ceil(std::sqrt(static_cast<float>(cells))));
    auto size = [&](int n) {
        return padding.Both(axis) + static_cast<float>(n) * (cellSize[axis] + spacing[axis]) - spacing[axis];
    };
    return {size(least), size(most), -1};
}

void GridLayout::Place(int axis) {
    auto children = ArrangedChildren();
    if (children.empty()) return;
    int cells = static_cast<int>(children.size()), fixed = std::max(count, 1);
    int columns = 1, rows = 1;
    if (constraint == Constraint::FixedColumns)
        columns = fixed, rows = Lines(cells, fixed);
    else if (constraint == Constraint::FixedRows)
        rows = fixed, columns = Lines(cells, fixed);
    else
        columns = Fitting(0), rows = Fitting(1);
    int perLine = columnByColumn ? rows : columns;
    int lines = Lines(cells, perLine);
    int used[2] = {columnByColumn ? std::clamp(columns, 1, lines) : std::min(columns, cells),
                   columnByColumn ? std::min(rows, cells) : std::clamp(rows, 1, lines)};
    float step = cellSize[axis] + spacing[axis];
    float start = Start(axis, static_cast<float>(used[axis]) * step - spacing[axis]);
    bool alongLine = columnByColumn == (axis == 1);
    for (int i = 0; i < cells; ++i)
        Put(*children[i], axis, start + step * static_cast<float>(alongLine ? i % perLine : i / perLine),
            cellSize[axis]);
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
    if (IsActive()) OnEnable();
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
