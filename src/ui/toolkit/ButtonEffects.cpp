#include "ui/toolkit/ButtonEffects.h"

namespace KXGUI {

using Platform::PointerRecord;

void UIButtonScale::OnPointerUp(const PointerRecord&) {
    auto target = tweenTarget ? tweenTarget : Owner();
    if (!m_pop) m_pop = target->Add<TweenScale>();
    TweenScale::Begin(target, PressedToMaxDuration, maxSize, m_pop);
    m_pop->AddOnFinished(Platform::Bind<&UIButtonScale::FallBack>(this), true);
}
void UIButtonScale::FallBack() { TweenScale::Begin(m_pop->Owner(), MaxToNormalDuration, normal, m_pop); }

void UIButtonScale::VisitFields(Platform::FieldVisitor& fields) {
    fields("tweenTarget", tweenTarget);
    fields("normal", normal);
    fields("maxSize", maxSize);
    fields("PressedToMaxDuration", PressedToMaxDuration);
    fields("MaxToNormalDuration", MaxToNormalDuration);
}
REGISTER_COMPONENT(UIButtonScale)

void UIButtonActivate::OnPointerClick(const PointerRecord&) {
    if (target) target->SetActive(state);
}
void UIButtonActivate::VisitFields(Platform::FieldVisitor& fields) {
    fields("target", target);
    fields("state", state);
}
REGISTER_COMPONENT(UIButtonActivate)

}  // namespace KXGUI
