#pragma once
#include "platform/canvas/Layout.h"
#include "platform/pointer/Controls.h"
#include "platform/pointer/ScrollRect.h"
#include "ui/toolkit/LazyLoad.h"

namespace KXGUI {

// On a horizontal scroll view with a grid: makes it snap to whole pages, and marks
// the current page in a row of dots.
class ScrollPage final : public Platform::Component,
                         public Platform::BeginDragHandler,
                         public Platform::DragHandler,
                         public Platform::EndDragHandler {
public:
    float smooting = 4;  // snapping speed, per second

    void Init();  // call it again when the content has changed

    void OnBeginDrag(const Platform::PointerRecord&) override { isDrag = true; }
    void OnDrag(const Platform::PointerRecord&) override {}
    void OnEndDrag(const Platform::PointerRecord&) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Start() override;
    void Update() override;

private:
    void ScrollTo(float position);
    void ShowPage(size_t index);  // selects the dot

    Weak<Platform::SceneObject> page;  // template of the dots
    std::vector<Ref<Platform::SceneObject>> pageList;
    std::vector<float> pageArray;  // normalised positions of the pages
    float targethorizontal = 0;
    bool isDrag = false;
};

// Keeps the size of another object.
class UIWHAdaptive final : public Platform::Component {
public:
    void VisitFields(Platform::FieldVisitor& fields) override { fields("obj", obj); }

protected:
    void LateUpdate() override;

private:
    Weak<Platform::SceneObject> obj;
};

// On an image: shows sprites in turn, like the wheel of a slot machine, and stops at one of them.
class NumberRoll final : public Platform::Component {
public:
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Start() override;
    void Update() override;

private:
    void Show(size_t number);

    std::vector<std::string> m_NumberStr;                     // sprite names
    float m_speed = 0.1f, m_TotalTime = 1, m_startDelay = 0;  // in seconds; m_speed is the time of one sprite
    int32_t m_FinalIndex = 0;
    float m_time = 0;
    size_t m_index = 0;
};

// Reports the size of its own contents to the layout group of its parent.
class LayoutContentSizeFitter final : public Platform::Component, public Platform::HasLayoutSizes {
public:
    using Fit = Platform::SizeFitter::Fit;

    void SetFit(int axis, Fit fit);
    Platform::LayoutSizes GetLayoutSizes(int axis) override;
    int LayoutPriority() const override { return 1; }
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override { Mark(); }
    void OnDisable() override { Mark(); }
    void OnRectChanged() override { Mark(); }

private:
    void Mark() { Platform::Layout::Mark(*Owner()); }

    Fit m_fit[2] = {Fit::Unconstrained, Fit::Unconstrained};
    bool m_isMeasuring = false;
};

// Follows an object of the scene. Belongs on a canvas below that object.
class UIUpdatePositionFromWorld final : public Platform::Component {
public:
    bool ManualUpdate = false;  // WorldPosition is set by other code
    Platform::Vec3 WorldPosition{0};

    void VisitFields(Platform::FieldVisitor& fields) override {
        fields("ManualUpdate", ManualUpdate);
        fields("mWorldPosition", WorldPosition);
    }

protected:
    void Update() override;
};

}  // namespace KXGUI
