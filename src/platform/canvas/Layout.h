#pragma once
#include "platform/canvas/Text.h"

namespace Platform {

// Setters and changes below only mark; marked parts are laid out once, at the end of the frame.
namespace Layout {
void Mark(SceneObject& object);  // it, and the groups above it that its size can change
float MinSize(const SceneObject& object, int axis);
float PreferredSize(const SceneObject& object, int axis);
float FlexibleSize(const SceneObject& object, int axis);
}  // namespace Layout

// Says what size it wants to have, or that groups shall leave it alone.
class LayoutElement : public Component {
public:
    bool ignore = false;
    Vec2 min{-1}, preferred{-1}, flexible{-1};  // width, height; below 0: not set

    void SetPreferred(int axis, float size);
    virtual LayoutSizes Wishes(int axis);
    virtual int LayoutPriority() const { return 1; }
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

struct Padding {
    float left = 0, right = 0, top = 0, bottom = 0;
    void VisitFields(FieldVisitor& fields);
};

// Sets the places of its object's children.
class LayoutGroup : public Component {
public:
    Padding padding;
    Text::Alignment alignment = Text::Alignment::UpperLeft;

    virtual LayoutSizes Wishes(int axis) = 0;
    virtual void Place(int axis) = 0;
    void Mark();

protected:
    std::vector<RectTransform*> Placed() const;  // active children that no element tells it to ignore
    void OnEnable() override;
    void OnDisable() override;
    void OnRectChanged() override;
};

// Children in a row or a column, with one spacing.
class LineLayout : public LayoutGroup {
public:
    float spacing = 0;
    bool controlWidth = false, controlHeight = false;  // gives the children their preferred sizes
    bool expandWidth = false, expandHeight = false;    // ... and the room that is left

    LayoutSizes Wishes(int axis) override;
    void Place(int axis) override;
    void VisitFields(FieldVisitor& fields) override;

protected:
    explicit LineLayout(int along) : m_along(along) {}

private:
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

    LayoutSizes Wishes(int axis) override;
    void Place(int axis) override;
    void VisitFields(FieldVisitor& fields) override;
};
constexpr std::array<const char*, 3> NamesOf(GridLayout::Constraint) {
    return {"flexible", "fixedColumns", "fixedRows"};
}

// Gives its own rectangle the size that its contents want.
class SizeFitter final : public Component {
public:
    enum class Fit { Unconstrained, Min, Preferred };

    Fit horizontal = Fit::Unconstrained, vertical = Fit::Unconstrained;

    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
};
constexpr std::array<const char*, 3> NamesOf(SizeFitter::Fit) {
    return {"unconstrained", "min", "preferred"};
}

}  // namespace Platform
