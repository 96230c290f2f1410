#include "ui/toolkit/ParticleEffects.h"

#include "platform/SceneObject.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Mask.h"

namespace KXGUI {

using namespace Platform;

void UIEffectScale::VisitFields(FieldVisitor& fields) {
    fields("mSize", mSize);
    fields("order", m_order);
    fields("maskable", m_maskable);
}
REGISTER_COMPONENT(UIEffectScale)

void UIEffectScale::Awake() {
    for (auto& system : Owner()->GetAllBelow<ParticleSystem>())
        mScaleInfoArray.push_back(
            {system, system->startSize, system->GetTransform()->LocalScale(), system->SharedMaterial()});
    Apply();
}
void UIEffectScale::SetScale(float scale) {
    if (std::exchange(mSize, scale) != scale) Apply();
}
void UIEffectScale::SetRealScale(const Vec3& scale) {
    m_realScale = scale;
    Apply();
}
void UIEffectScale::SetSortingOrder(int order) {
    m_order = order;
    for (auto& known : mScaleInfoArray)
        if (known.system) known.system->sortingOrder = order;
}
void UIEffectScale::Apply() {
    for (auto& known : mScaleInfoArray) {
        if (!known.system) continue;
        known.system->GetTransform()->SetLocalScale(known.mOriginalRealScale *
                                                    Vec3(m_realScale.x, m_realScale.y, 1));
        known.system->startSize = known.mOriginalScale * mSize;
        known.system->Stop();  // so that Play() restarts it
        known.system->ClearAll();
        known.system->Play();
    }
    if (m_order >= 0) SetSortingOrder(m_order);
}

void UIEffectScale::SetMaskable(bool maskable) {
    m_maskable = maskable;
    if (IsActive()) Mask(maskable);
}
void UIEffectScale::Mask(bool cut) {
    static const auto usual = Make<Material>(Shader::Find("Particles/Alpha"));
    int depth = cut ? Platform::Mask::Depth(*Owner()) : 0;
    for (auto& known : mScaleInfoArray) {
        if (!known.system) continue;
        auto before = known.system->SharedMaterial();
        known.system->SetSharedMaterial(
            depth > 0 ? MaskedMaterials::Take(known.originalMaterial ? known.originalMaterial : usual, depth)
                      : known.originalMaterial);
        MaskedMaterials::GiveBack(before);
    }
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
void ParticleScale::Awake() {
    for (auto& child : Owner()->Children())
        m_authored.emplace_back(child->GetTransform(), child->GetTransform()->LocalScale());
}
void ParticleScale::OnEnable() {
    for (auto& [child, authored] : m_authored)
        if (child) child->SetLocalScale(authored * scale);
}

void ParticleUnscaledTime::Awake() {
    for (auto& system : Owner()->GetAllBelow<ParticleSystem>()) system->unscaledTime = true;
}
REGISTER_COMPONENT(ParticleUnscaledTime)

}  // namespace KXGUI
