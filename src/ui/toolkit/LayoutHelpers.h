#pragma once
#include "platform/canvas/Layout.h"
#include "platform/pointer/Controls.h"
#include "platform/pointer/ScrollRect.h"
#include "ui/toolkit/LazyLoad.h"

namespace KXGUI {

// On a horizontal scroll view with a grid: makes it snap to whole pages, and marks the current page in a
// row of dots.
class ScrollPage final : public Platform::Component,
                         public Platform::BeginDragHandler,
                         public Platform::DragHandler,
                         public Platform::EndDragHandler {
public:
    float smooting = 4;  // speed at which the view approaches the current page

    void Init();  // goes to the first page; call it again when the content has changed

    void OnBeginDrag(const Platform::PointerRecord&) override { isDrag = true; }
    void OnDrag(const Platform::PointerRecord&) override {}  // The scroll view itself follows the pointer.
    void OnEndDrag(const Platform::PointerRecord&) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Start() override;
    void Update() override;
    void OnDisable() override { isDrag = false; }  // A hidden object doesn't get the end of a drag.

private:
    void ScrollTo(float position);
    void SelectDot(size_t index);

    Weak<Platform::SceneObject> page;                  // template of the dots
    std::vector<Ref<Platform::SceneObject>> pageList;  // the dots, one for each page
    std::vector<float> pageArray;                      // scroll position of each page, from 0 to 1
    float targethorizontal = 0;                        // the scroll position to move to, from 0 to 1
    bool isDrag = false;
};

// Gives its object the size of another one, in each frame.
class UIWHAdaptive final : public Platform::Component {
public:
    void VisitFields(Platform::FieldVisitor& fields) override { fields("obj", obj); }

protected:
    void LateUpdate() override;

private:
    Weak<Platform::SceneObject> obj;  // the object whose size is copied
};

// On an image: shows sprites in turn, like the wheel of a slot machine, and stops at one of them.
class NumberRoll final : public Platform::Component {
public:
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Start() override;
    void Update() override;

private:
    void ShowSprite(size_t index);

    std::vector<std::string> m_NumberStr;  // sprite names
    int32_t m_FinalIndex = 0;              // index of the sprite at which it stops
    // All times are in seconds.
    float m_speed = 0.1f;    // how long each sprite is shown
    float m_startDelay = 0;  // until the sprites start to change
    float m_TotalTime = 1;   // from the end of the delay until it stops
    float m_time = 0;        // since the start, including the delay
    size_t m_index = 0;      // index of the sprite that is shown
};

// Lets its object request the size of its own contents from the layout group of the parent.
class LayoutContentSizeFitter final : public Platform::Component, public Platform::HasLayoutSizes {
public:
    using Fit = Platform::SizeFitter::Fit;

    void SetFit(int axis, Fit fit);  // axis: 0 for the width, 1 for the height
    Platform::LayoutSizes GetLayoutSizes(int axis) override;
    int LayoutPriority() const override { return 1; }  // overrides what other components request
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override { MarkLayoutDirty(); }
    void OnDisable() override { MarkLayoutDirty(); }
    void OnRectChanged() override { MarkLayoutDirty(); }

private:
    void MarkLayoutDirty() { Platform::Layout::MarkDirty(*Owner()); }

    Fit m_fit[2] = {Fit::Unconstrained, Fit::Unconstrained};
    bool m_isMeasuring = false;  // prevents recursion of GetLayoutSizes()
};

// Keeps a part of the UI, such as an icon, over an object of the scene. The hierarchy must be: the object of
// the scene, an empty object, a canvas, and the object with this component.
class UIUpdatePositionFromWorld final : public Platform::Component {
public:
    bool ManualUpdate = false;        // true: other code sets WorldPosition, rather than Update()
    Platform::Vec3 WorldPosition{0};  // of the object of the scene

    void VisitFields(Platform::FieldVisitor& fields) override {
        fields("ManualUpdate", ManualUpdate);
        fields("mWorldPosition", WorldPosition);
    }

protected:
    void Update() override;
};

}  // namespace KXGUI
