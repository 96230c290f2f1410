#pragma once
#include "platform/canvas/LayoutSizes.h"
#include "platform/canvas/Text.h"

namespace Platform {

// Setters and changes below only mark; marked parts are laid out once, at the end of the frame.
namespace Layout {
void Mark(SceneObject& object);  // what it wants changed: its own fitter, and the groups above that heed it
void RunMarked();
float MinSize(const SceneObject& object, int axis);  // 0 width, 1 height
float PreferredSize(const SceneObject& object, int axis);
float FlexibleSize(const SceneObject& object, int axis);
}  // namespace Layout

// Says what size it wants to have, or that groups shall leave it alone.
class LayoutElement : public Component, public HasLayoutSizes {
public:
    bool ignore = false;
    Vec2 min{-1}, preferred{-1}, flexible{-1};  // width, height; below 0: not set

    void SetPreferred(int axis, float size);
    LayoutSizes Wishes(int axis) override { return {min[axis], preferred[axis], flexible[axis]}; }
    int LayoutPriority() const override { return 1; }
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

struct Padding {
    float left = 0, right = 0, top = 0, bottom = 0;
    void VisitFields(FieldVisitor& fields);
    float Before(int axis) const { return axis ? top : left; }
    float Both(int axis) const { return axis ? top + bottom : left + right; }
};

// Sets the places of its object's children.
class LayoutGroup : public Component, public HasLayoutSizes {
public:
    Padding padding;
    Text::Alignment alignment = Text::Alignment::UpperLeft;

    void Mark();  // after a change of its fields
    LayoutSizes Wishes(int axis) final;
    virtual void Place(int axis) = 0;
    // Whether a child's wishes count; its size may, even so.
    virtual bool Heeds(int axis) const = 0;
    // Where contents of a size begin, from the left or the top.
    float Start(int axis, float contents) const;

protected:
    virtual LayoutSizes Measure(int axis) = 0;

    std::vector<RectTransform*> Placed() const;  // active children that no element tells it to ignore
    float Share(int axis) const;  // of the room that is left before the contents, by the alignment
    static void Put(RectTransform& child, int axis, float start, float size);

    void OnEnable() override;
    void OnDisable() override;
    void OnRectChanged() override;
    void VisitFields(FieldVisitor& fields) override;

private:
    friend class LayoutQueue;
    LayoutSizes m_wishes[2], m_told[2];  // as last measured; as the group above knows them
    bool m_stale[2] = {true, true}, m_unplaced[2] = {true, true};
};

// Children in a row or a column, with one spacing.
class LineLayout : public LayoutGroup {
public:
    float spacing = 0;
    bool controlWidth = false, controlHeight = false;  // gives the children their preferred sizes
    bool expandWidth = false, expandHeight = false;    // ... and the room that is left

    void Place(int axis) override;
    bool Heeds(int axis) const override { return axis ? controlHeight : controlWidth; }
    void VisitFields(FieldVisitor& fields) override;

protected:
    explicit LineLayout(int along) : m_along(along) {}
    LayoutSizes Measure(int axis) override;

private:
    LayoutSizes SizesOf(const RectTransform& child, int axis) const;
    const int m_along;
};
class HorizontalLayout final : public LineLayout {
public:
    HorizontalLayout() : LineLayout(0) {}
};
class VerticalLayout final : public LineLayout {
public:
    VerticalLayout() : LineLayout(1) {}
};

// Children in cells of one size.
class GridLayout final : public LayoutGroup {
public:
    enum class Constraint { Flexible, FixedColumns, FixedRows };

    Vec2 cellSize{100}, spacing{0};
    bool columnByColumn = false;
    Constraint constraint = Constraint::Flexible;
    int count = 2;

    void Place(int axis) override;
    bool Heeds(int) const override { return false; }
    void VisitFields(FieldVisitor& fields) override;

protected:
    LayoutSizes Measure(int axis) override;

private:
    int Fitting(int axis) const;  // cells in its present size
};
constexpr std::array<const char*, 3> NamesOf(GridLayout::Constraint) {
    return {"flexible", "fixedColumns", "fixedRows"};
}

// Gives its own rectangle the size that its contents want.
class SizeFitter final : public Component {
public:
    enum class Fit { Unconstrained, Min, Preferred };

    Fit horizontal = Fit::Unconstrained, vertical = Fit::Unconstrained;

    void SetFit(int axis, Fit fit);
    void Apply(int axis);
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnRectChanged() override;
};
constexpr std::array<const char*, 3> NamesOf(SizeFitter::Fit) {
    return {"unconstrained", "min", "preferred"};
}

}  // namespace Platform
