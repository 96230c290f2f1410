#pragma once

namespace Platform {

// Sizes that a component requests along one axis. Below 0: not set. flexible: weight for sharing free space.
struct LayoutSizes {
    float min = -1, preferred = -1, flexible = -1;
    friend bool operator==(const LayoutSizes&, const LayoutSizes&) = default;
};

// Interface of components that request a size. If an object has several, the highest priority wins, then the
// largest size.
class HasLayoutSizes {
public:
    virtual LayoutSizes GetLayoutSizes(int axis) = 0;  // 0 width, 1 height
    virtual int LayoutPriority() const { return 0; }

protected:
    ~HasLayoutSizes() = default;
};

}  // namespace Platform
