#pragma once
#include "platform/pointer/PointerEvent.h"
#include "ui/toolkit/Tweens.h"

namespace KXGUI {

// Enlarges a button for a moment when it is released.
class UIButtonScale final : public Platform::Component, public Platform::PointerUpHandler {
public:
    Weak<SceneObject> tweenTarget;  // null: the button's own object
    Vec3 normal{1}, maxSize{1.1f};  // final and largest size, as multiples of the size in the prefab
    float PressedToMaxDuration = 0.05f, MaxToNormalDuration = 0.02f;  // of growing and shrinking, in seconds

    void OnPointerUp(const Platform::PointerRecord&) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Start() override;

private:
    void ShrinkToNormal();

    Weak<TweenScale> cacheTweenScale;  // added by this component; null until the first release
    Vec3 mScale{1};                    // scale in the prefab; negative for mirrored buttons
};

// Moves or rotates a button, or a part of it such as its label, while the pointer is over it and while it is
// pressed. A release ends both effects, even if the pointer stays over the button.
template <class Tween>
class ButtonMotion : public Platform::Component,
                     public Platform::PointerEnterHandler,
                     public Platform::PointerExitHandler,
                     public Platform::PointerDownHandler,
                     public Platform::PointerUpHandler {
public:
    Weak<SceneObject> tweenTarget;  // null: the button's own object
    Vec3 hover{0}, pressed{0};      // added to the position or the angles in the prefab
    float duration = 0.2f;          // in seconds

    void OnPointerEnter(const Platform::PointerRecord&) override { TweenToOffset(hover); }
    void OnPointerExit(const Platform::PointerRecord&) override { TweenToOffset(Vec3(0)); }
    void OnPointerDown(const Platform::PointerRecord&) override { TweenToOffset(pressed); }
    void OnPointerUp(const Platform::PointerRecord&) override { TweenToOffset(Vec3(0)); }
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void Start() override;
    void OnDisable() override;

private:
    void TweenToOffset(const Vec3& offset);

    Weak<Tween> m_tween;      // added by this component; null until Start()
    Vec3 m_originalValue{0};  // position or angles in the prefab
};

// Moves the button, in canvas units.
class UIButtonOffset final : public ButtonMotion<TweenPosition> {
public:
    UIButtonOffset() { pressed = {2, -2, 0}; }
};
// Rotates the button, in degrees.
class UIButtonRotation final : public ButtonMotion<CustomTweenRotation> {};

// When its object is clicked, activates or deactivates another one.
class UIButtonActivate final : public Platform::Component, public Platform::PointerClickHandler {
public:
    Weak<SceneObject> target;
    bool state = true;  // false: deactivates the target

    void OnPointerClick(const Platform::PointerRecord&) override;
    void VisitFields(Platform::FieldVisitor& fields) override;
};

}  // namespace KXGUI
