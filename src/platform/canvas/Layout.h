#pragma once
#include "platform/canvas/LayoutSizes.h"
#include "platform/canvas/Text.h"

namespace Platform {

// Positions and resizes the objects of a canvas. Components, such as labels, request a size for their object.
// A layout group arranges the children of its object; a size fitter resizes its own object. Changes only mark
// objects dirty: they are laid out once, at the end of the frame. Axis 0 is horizontal, 1 is vertical.
namespace Layout {
void MarkDirty(SceneObject& object);  // call when the sizes that an object requests have changed
void UpdateDirty();                   // lays out all dirty objects
// The sizes that an object requests, combined from all its components. 0 if none of them requests one.
float MinSize(const SceneObject& object, int axis);
float PreferredSize(const SceneObject& object, int axis);
float FlexibleSize(const SceneObject& object, int axis);  // weight for sharing free space
}  // namespace Layout

// Sets the sizes that its object requests from a layout group, or excludes the object from the layout.
class LayoutElement : public Component, public HasLayoutSizes {
public:
    bool ignore = false;                        // true: layout groups neither move nor resize the object
    Vec2 min{-1}, preferred{-1}, flexible{-1};  // width and height; below 0: not set

    void SetPreferred(int axis, float size);
    LayoutSizes GetLayoutSizes(int axis) override { return {min[axis], preferred[axis], flexible[axis]}; }
    int LayoutPriority() const override { return 1; }  // overrides what other components request
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void MarkDirty();
};

struct Padding {
    float left = 0, right = 0, top = 0, bottom = 0;
    void VisitFields(FieldVisitor& fields);
    float Before(int axis) const { return axis ? top : left; }  // before the first child
    float Both(int axis) const { return axis ? top + bottom : left + right; }
};

// Base of components that position the children of their object.
class LayoutGroup : public Component, public HasLayoutSizes {
public:
    Padding padding;
    Text::Alignment alignment = Text::Alignment::UpperLeft;

    void MarkDirty();  // call after changing its fields
    LayoutSizes GetLayoutSizes(int axis) final;
    virtual void Arrange(int axis) = 0;  // positions the children, and resizes them if necessary
    // Whether children get the sizes that they request. If not, rows and columns don't resize them, and a
    // grid makes them as large as its cells.
    virtual bool UsesRequestedSizes(int axis) const = 0;
    // Distance from the left or the top at which content of this size starts, after padding and alignment.
    float ContentStart(int axis, float contentSize) const;

protected:
    virtual LayoutSizes Measure(int axis) = 0;  // the sizes that the group itself requests

    std::vector<RectTransform*> ArrangedChildren() const;  // without inactive and excluded ones
    float AlignmentFactor(int axis) const;                 // 0: left or top, 0.5: centred, 1: right or bottom
    // Sets the distance from the left or the top, and the size along that axis.
    static void SetSpan(RectTransform& child, int axis, float start, float size);

    void OnEnable() override;
    void OnDisable() override;
    void OnRectChanged() override;
    void VisitFields(FieldVisitor& fields) override;

private:
    friend class LayoutQueue;  // lays out the dirty objects
    // For each axis:
    LayoutSizes m_requested[2];                 // cached result of Measure()
    LayoutSizes m_requestedAtLastLayout[2];     // if m_requested differs, the parent's group must run again
    bool m_requestDirty[2] = {true, true};      // m_requested is outdated
    bool m_arrangementDirty[2] = {true, true};  // Arrange() must run again
};

// Arranges children in a row or a column.
class LineLayout : public LayoutGroup {
public:
    float spacing = 0;
    bool controlWidth = false, controlHeight = false;  // resizes children to the sizes that they request
    // Shares free space among all children, rather than only those that request a flexible size.
    bool expandWidth = false, expandHeight = false;

    void Arrange(int axis) override;
    bool UsesRequestedSizes(int axis) const override { return axis ? controlHeight : controlWidth; }
    void VisitFields(FieldVisitor& fields) override;

protected:
    explicit LineLayout(int mainAxis) : m_mainAxis(mainAxis) {}
    LayoutSizes Measure(int axis) override;

private:
    // What the child requests, or its current size if UsesRequestedSizes() is false.
    LayoutSizes SizesOf(const RectTransform& child, int axis) const;
    const int m_mainAxis;  // 0: a row, 1: a column
};
class HorizontalLayout final : public LineLayout {
public:
    HorizontalLayout() : LineLayout(0) {}
};
class VerticalLayout final : public LineLayout {
public:
    VerticalLayout() : LineLayout(1) {}
};

// Arranges children in cells of equal size, and resizes them to that size.
class GridLayout final : public LayoutGroup {
public:
    enum class Constraint { Flexible, FixedColumns, FixedRows };  // Flexible: as many columns as fit

    Vec2 cellSize{100}, spacing{0};
    bool columnByColumn = false;  // false: row by row
    Constraint constraint = Constraint::Flexible;
    int count = 2;  // of columns or rows, if the constraint fixes it

    void Arrange(int axis) override;
    bool UsesRequestedSizes(int) const override { return false; }
    void VisitFields(FieldVisitor& fields) override;

protected:
    LayoutSizes Measure(int axis) override;

private:
    int CellsThatFit(int axis) const;  // number of cells that fit into the grid's current size
};
// The names of the values in prefabs.
constexpr std::array<const char*, 3> NamesOf(GridLayout::Constraint) {
    return {"flexible", "fixedColumns", "fixedRows"};
}

// Resizes its object to the size that the object's other components request, such as the size of a text.
class SizeFitter final : public Component {
public:
    enum class Fit { Unconstrained, Min, Preferred };  // Unconstrained: isn't resized

    Fit horizontal = Fit::Unconstrained, vertical = Fit::Unconstrained;

    void SetFit(int axis, Fit fit);
    void Apply(int axis);
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnRectChanged() override;
};
// The names of the values in prefabs.
constexpr std::array<const char*, 3> NamesOf(SizeFitter::Fit) {
    return {"unconstrained", "min", "preferred"};
}

}  // namespace Platform
