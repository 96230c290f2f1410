#pragma once
#include "platform/pointer/PointerEvent.h"
#include "ui/toolkit/Tweens.h"

namespace KXGUI {

// Enlarges a button for a moment when it is released.
class UIButtonScale final : public Platform::Component, public Platform::PointerUpHandler {
public:
    Weak<SceneObject> tweenTarget;                                    // null: the button's own object
    Vec3 normal{1}, maxSize{1.1f};                                    // factors of the scale in the prefab
    float PressedToMaxDuration = 0.05f, MaxToNormalDuration = 0.02f;  // in seconds

    void OnPointerUp(const Platform::PointerRecord&) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Start() override;

private:
    void ShrinkToNormal();

    Weak<TweenScale> cacheTweenScale;  // not a tween of the prefab
    Vec3 mScale{1};                    // scale in the prefab; negative for mirrored buttons
};

// Moves or rotates a button, or a part of it such as its label, while the pointer
// is over it and while it is pressed.
template <class Tween>
class ButtonMotion : public Platform::Component,
                     public Platform::PointerEnterHandler,
                     public Platform::PointerExitHandler,
                     public Platform::PointerDownHandler,
                     public Platform::PointerUpHandler {
public:
    Weak<SceneObject> tweenTarget;  // null: the button's own object
    Vec3 hover{0}, pressed{0};      // added to the value in the prefab
    float duration = 0.2f;          // in seconds

    void OnPointerEnter(const Platform::PointerRecord&) override { MoveTo(hover); }
    void OnPointerExit(const Platform::PointerRecord&) override { MoveTo(Vec3(0)); }
    void OnPointerDown(const Platform::PointerRecord&) override { MoveTo(pressed); }
    void OnPointerUp(const Platform::PointerRecord&) override { MoveTo(Vec3(0)); }
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Start() override;
    void OnDisable() override;

private:
    void MoveTo(const Vec3& change);

    Weak<Tween> m_tween;      // not a tween of the prefab; null until Start()
    Vec3 m_originalValue{0};  // position or angles in the prefab
};

class UIButtonOffset final : public ButtonMotion<TweenPosition> {
public:
    UIButtonOffset() { pressed = {2, -2, 0}; }
};
class UIButtonRotation final : public ButtonMotion<CustomTweenRotation> {};  // in degrees

// Activates or deactivates another object when it is clicked.
class UIButtonActivate final : public Platform::Component, public Platform::PointerClickHandler {
public:
    Weak<SceneObject> target;
    bool state = true;  // false: deactivates it

    void OnPointerClick(const Platform::PointerRecord&) override;
    void VisitFields(Platform::FieldVisitor& fields) override;
};

}  // namespace KXGUI
