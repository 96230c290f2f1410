#include "ui/toolkit/ParticleEffects.h"

#include "platform/SceneObject.h"
#include "platform/canvas/Canvas.h"

namespace KXGUI {

using namespace Platform;

void UIEffectScale::VisitFields(FieldVisitor& fields) {
    fields("mSize", m_size);
    fields("order", m_order);
}
REGISTER_COMPONENT(UIEffectScale)

void UIEffectScale::Awake() {
    for (auto& system : Owner()->GetAllBelow<ParticleSystem>())
        m_systems.push_back({system, system->startSize, system->GetTransform()->LocalScale()});
    Apply();
}
void UIEffectScale::SetScale(float scale) {
    if (std::exchange(m_size, scale) != scale) Apply();
}
void UIEffectScale::SetRealScale(const Vec3& scale) {
    m_realScale = scale;
    Apply();
}
void UIEffectScale::SetSortingOrder(int order) {
    m_order = order;
    for (auto& known : m_systems)
        if (known.system) known.system->sortingOrder = order;
}
void UIEffectScale::Apply() {
    for (auto& known : m_systems) {
        if (!known.system) continue;
        known.system->GetTransform()->SetLocalScale(known.scale * Vec3(m_realScale.x, m_realScale.y, 1));
        known.system->startSize = known.size * m_size;
        known.system->ClearAll();
        known.system->Play();
    }
    if (m_order >= 0) SetSortingOrder(m_order);
}

void UIEffectCanvas::VisitFields(FieldVisitor& fields) { fields("CustomSortOrder", CustomSortOrder); }
REGISTER_COMPONENT(UIEffectCanvas)
void UIEffectCanvas::OnEnable() {
    auto canvas = Get<Canvas>();
    if (!canvas) return;
    CustomSortOrder = canvas->sortingOrder;
    DestroyNow(canvas);
}

void ParticleScale::VisitFields(FieldVisitor& fields) { fields("scale", scale); }
REGISTER_COMPONENT(ParticleScale)
void ParticleScale::Start() {
    for (auto& child : Owner()->Children()) {
        auto place = child->GetTransform();
        place->SetLocalScale(place->LocalScale() * scale);
    }
}

void ParticleUnscaledTime::Awake() {
    for (auto& system : Owner()->GetAllBelow<ParticleSystem>()) system->unscaledTime = true;
}
REGISTER_COMPONENT(ParticleUnscaledTime)

}  // namespace KXGUI
