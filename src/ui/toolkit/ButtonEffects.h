#pragma once
#include "platform/pointer/PointerEvent.h"
#include "ui/toolkit/Tweens.h"

namespace KXGUI {

// Makes a button pop when it is released: it grows for a moment and falls back.
class UIButtonScale final : public Platform::Component, public Platform::PointerUpHandler {
public:
    Weak<SceneObject> tweenTarget;                                    // none: its own object
    Vec3 normal{1}, maxSize{1.1f};                                    // of its authored size
    float PressedToMaxDuration = 0.05f, MaxToNormalDuration = 0.02f;  // seconds

    void OnPointerUp(const Platform::PointerRecord&) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Start() override;

private:
    void FallBack();

    Weak<TweenScale> cacheTweenScale;  // its own, so that the authored ones stay as they are
    Vec3 mScale{1};                    // an arrow to the left may be one to the right, mirrored
};

// Moves a button, or a part of it such as its label, while the pointer lies over it and while it is pressed.
template <class Tween>
class ButtonMotion : public Platform::Component,
                     public Platform::PointerEnterHandler,
                     public Platform::PointerExitHandler,
                     public Platform::PointerDownHandler,
                     public Platform::PointerUpHandler {
public:
    Weak<SceneObject> tweenTarget;  // none: its own object
    Vec3 hover{0}, pressed{0};      // from where it rests
    float duration = 0.2f;          // seconds

    void OnPointerEnter(const Platform::PointerRecord&) override { Go(hover); }
    void OnPointerExit(const Platform::PointerRecord&) override { Go(Vec3(0)); }
    void OnPointerDown(const Platform::PointerRecord&) override { Go(pressed); }
    void OnPointerUp(const Platform::PointerRecord&) override { Go(Vec3(0)); }
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Start() override;
    void OnDisable() override;

private:
    void Go(const Vec3& change);

    Weak<Tween> m_move;  // its own, so that the authored ones stay as they are; none before the start
    Vec3 m_rest{0};
};

class UIButtonOffset final : public ButtonMotion<TweenPosition> {
public:
    UIButtonOffset() { pressed = {2, -2, 0}; }
};
class UIButtonRotation final : public ButtonMotion<CustomTweenRotation> {};  // degrees

// Shows or hides something when its own object is clicked.
class UIButtonActivate final : public Platform::Component, public Platform::PointerClickHandler {
public:
    Weak<SceneObject> target;
    bool state = true;

    void OnPointerClick(const Platform::PointerRecord&) override;
    void VisitFields(Platform::FieldVisitor& fields) override;
};

}  // namespace KXGUI
