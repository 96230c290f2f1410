#pragma once
#include "platform/canvas/Layout.h"
#include "platform/pointer/Controls.h"
#include "platform/pointer/ScrollRect.h"
#include "ui/toolkit/LazyLoad.h"

// Small parts of a window that place or show something by a rule of their own.
namespace KXGUI {

// Beside a sideways scroll view whose content is a grid: it comes to rest at whole pages, and a row of dots
// tells at which one.
class ScrollPage final : public Platform::Component,
                         public Platform::BeginDragHandler,
                         public Platform::DragHandler,
                         public Platform::EndDragHandler {
public:
    float smooting = 4;  // how fast it follows, a second

    void Init();  // once more when the content has changed

    void OnBeginDrag(const Platform::PointerRecord&) override { isDrag = true; }
    void OnDrag(const Platform::PointerRecord&) override {}
    void OnEndDrag(const Platform::PointerRecord&) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Start() override;
    void Update() override;

private:
    void ScrollTo(float position);
    void ShowPage(size_t index);  // by its dot

    Weak<Platform::SceneObject> page;  // the dot that the others are copies of
    std::vector<Ref<Platform::SceneObject>> pageList;
    std::vector<float> pageArray;  // where each page lies, 0 to 1
    float targethorizontal = 0;
    bool isDrag = false;
};

// As large as another object.
class UIWHAdaptive final : public Platform::Component {
public:
    void VisitFields(Platform::FieldVisitor& fields) override { fields("obj", obj); }

protected:
    void LateUpdate() override;

private:
    Weak<Platform::SceneObject> obj;
};

// Beside an image: turns like the wheel of a slot machine, and stops at one of its pictures.
class NumberRoll final : public Platform::Component {
public:
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Start() override;
    void Update() override;

private:
    void Show(size_t number);

    std::vector<std::string> m_NumberStr;                     // sprites
    float m_speed = 0.1f, m_TotalTime = 1, m_startDelay = 0;  // seconds; the speed is that of one picture
    int32_t m_FinalIndex = 0;
    float m_time = 0;
    size_t m_index = 0;
};

// Tells the group above how much room its own contents want.
class LayoutContentSizeFitter final : public Platform::Component, public Platform::HasLayoutSizes {
public:
    using Fit = Platform::SizeFitter::Fit;

    void SetFit(int axis, Fit fit);
    Platform::LayoutSizes Wishes(int axis) override;
    int LayoutPriority() const override { return 1; }
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override { Mark(); }
    void OnDisable() override { Mark(); }
    void OnRectChanged() override { Mark(); }

private:
    void Mark() { Platform::Layout::Mark(*Owner()); }

    Fit m_fit[2] = {Fit::Unconstrained, Fit::Unconstrained};
    bool m_isAsking = false;
};

// Stands on the canvas where something of the scene is seen. It hangs below that, on a canvas of its own.
class UIUpdatePositionFromWorld final : public Platform::Component {
public:
    bool ManualUpdate = false;  // somebody else says where
    Platform::Vec3 WorldPosition{0};

    void VisitFields(Platform::FieldVisitor& fields) override {
        fields("ManualUpdate", ManualUpdate);
        fields("mWorldPosition", WorldPosition);
    }

protected:
    void Update() override;
};

}  // namespace KXGUI
