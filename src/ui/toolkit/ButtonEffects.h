#pragma once
#include "platform/pointer/PointerEvent.h"
#include "ui/toolkit/Tweens.h"

namespace KXGUI {

// Makes a button pop when it is released: it grows for a moment and falls back.
class UIButtonScale final : public Platform::Component, public Platform::PointerUpHandler {
public:
    Weak<SceneObject> tweenTarget;  // none: its own object
    Vec3 normal{1}, maxSize{1.1f};
    float PressedToMaxDuration = 0.05f, MaxToNormalDuration = 0.02f;  // seconds

    void OnPointerUp(const Platform::PointerRecord&) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void FallBack();

    Weak<TweenScale> m_pop;  // its own, so that the authored ones stay as they are
};

// Shows or hides something when its own object is clicked.
class UIButtonActivate final : public Platform::Component, public Platform::PointerClickHandler {
public:
    Weak<SceneObject> target;
    bool state = true;

    void OnPointerClick(const Platform::PointerRecord&) override;
    void VisitFields(Platform::FieldVisitor& fields) override;
};

}  // namespace KXGUI
