#pragma once

namespace Platform {

// What a component wants its object's size to be. Below 0: it has no opinion.
struct LayoutSizes {
    float min = -1, preferred = -1, flexible = -1;
    friend bool operator==(const LayoutSizes&, const LayoutSizes&) = default;
};

// Components that have such wishes. Among those of one object the highest priority wins, then the largest
// wish.
class HasLayoutSizes {
public:
    virtual LayoutSizes Wishes(int axis) = 0;  // 0 width, 1 height
    virtual int LayoutPriority() const { return 0; }

protected:
    ~HasLayoutSizes() = default;
};

}  // namespace Platform
