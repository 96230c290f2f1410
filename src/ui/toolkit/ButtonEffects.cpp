#include "ui/toolkit/ButtonEffects.h"

namespace KXGUI {

using Platform::PointerRecord;

// When the button is released, it grows to maxSize, then shrinks to `normal`. Both are multiplied by mScale,
// its scale in the prefab.
void UIButtonScale::Start() { mScale = (tweenTarget ? tweenTarget : Owner())->GetTransform()->LocalScale(); }
void UIButtonScale::OnPointerUp(const PointerRecord&) {
    auto target = tweenTarget ? tweenTarget : Owner();
    if (!cacheTweenScale) cacheTweenScale = target->Add<TweenScale>();
    TweenScale::Begin(target, PressedToMaxDuration, maxSize * mScale, cacheTweenScale);
    cacheTweenScale->AddOnFinished(Platform::Bind<&UIButtonScale::ShrinkToNormal>(this),
                                   /*oneShot=*/true);
}
void UIButtonScale::ShrinkToNormal() {
    TweenScale::Begin(cacheTweenScale->Owner(), MaxToNormalDuration, normal * mScale, cacheTweenScale);
}

void UIButtonScale::VisitFields(Platform::FieldVisitor& fields) {
    fields("tweenTarget", tweenTarget);
    fields("normal", normal);
    fields("maxSize", maxSize);
    fields("PressedToMaxDuration", PressedToMaxDuration);
    fields("MaxToNormalDuration", MaxToNormalDuration);
}
REGISTER_COMPONENT(UIButtonScale)

// ButtonMotion moves or rotates a button by an offset while the pointer is over it or presses it.
template <class Tween>
void ButtonMotion<Tween>::Start() {
    m_tween = (tweenTarget ? tweenTarget : Owner())->template Add<Tween>();
    m_tween->SetEnabled(false);
    // Other code may play all tweens of the object. While from and to are equal, this one changes nothing.
    m_originalValue = m_tween->from = m_tween->to = m_tween->CurrentValue();
}
template <class Tween>
void ButtonMotion<Tween>::OnDisable() {
    if (!m_tween) return;
    // The next time the button is shown, it must not start with the offset.
    m_tween->SetEnabled(false);
    m_tween->SetCurrentValue(m_originalValue);
}
template <class Tween>
void ButtonMotion<Tween>::TweenToOffset(const Vec3& offset) {
    if (m_tween) Tween::Begin(m_tween->Owner(), duration, m_originalValue + offset, m_tween);
}
template <class Tween>
void ButtonMotion<Tween>::VisitFields(Platform::FieldVisitor& fields) {
    fields("tweenTarget", tweenTarget);
    fields("hover", hover);
    fields("pressed", pressed);
    fields("duration", duration);
}
REGISTER_COMPONENT(UIButtonOffset)
REGISTER_COMPONENT(UIButtonRotation)

void UIButtonActivate::OnPointerClick(const PointerRecord&) {
    if (target) target->SetActive(state);
}
void UIButtonActivate::VisitFields(Platform::FieldVisitor& fields) {
    fields("target", target);
    fields("state", state);
}
REGISTER_COMPONENT(UIButtonActivate)

}  // namespace KXGUI
