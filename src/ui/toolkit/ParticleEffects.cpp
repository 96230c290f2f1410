#include "ui/toolkit/ParticleEffects.h"

#include "platform/SceneObject.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Mask.h"

namespace KXGUI {

using namespace Platform;

// UIEffectScale adapts the particle systems of an effect, such as a glow, to the window that shows it.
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
    ApplySettings();
}
// SetScale() changes the size of each particle. SetRealScale() scales the objects of the particle systems,
// and so also the distances between particles.
void UIEffectScale::SetScale(float scale) {
    if (std::exchange(mSize, scale) != scale) ApplySettings();
}
void UIEffectScale::SetRealScale(const Vec3& scale) {
    m_realScale = scale;
    ApplySettings();
}
void UIEffectScale::SetSortingOrder(int order) {
    m_order = order;
    for (auto& info : mScaleInfoArray)
        if (info.system) info.system->sortingOrder = order;
}
void UIEffectScale::ApplySettings() {
    for (auto& info : mScaleInfoArray) {
        if (!info.system) continue;
        info.system->GetTransform()->SetLocalScale(info.mOriginalRealScale *
                                                   Vec3(m_realScale.x, m_realScale.y, 1));
        info.system->startSize = info.mOriginalScale * mSize;
        info.system->Stop();  // Play() restarts only a stopped system.
        info.system->ClearAll();
        info.system->Play();
    }
    if (m_order >= 0) SetSortingOrder(m_order);  // Otherwise each system keeps its own order.
}

void UIEffectScale::SetMaskable(bool maskable) {
    m_maskable = maskable;
    if (IsActive()) UpdateMaterials(maskable);  // Otherwise OnEnable() will do it.
}
// The masks of a window clip only particles whose material is a copy from MaskedMaterials. These copies are
// reference-counted, so OnDisable() calls this with false to give them back.
void UIEffectScale::UpdateMaterials(bool maskable) {
    static const auto defaultMaterial = Make<Material>(Shader::Find("Particles/Alpha"));
    int depth = maskable ? Mask::Depth(*Owner()) : 0;  // number of masks that clip the effect
    for (auto& info : mScaleInfoArray) {
        if (!info.system) continue;
        auto previous = info.system->SharedMaterial();
        info.system->SetSharedMaterial(
            depth > 0 ? MaskedMaterials::Take(info.originalMaterial ? info.originalMaterial : defaultMaterial,
                                              depth)
                      : info.originalMaterial);
        MaskedMaterials::GiveBack(previous);  // ignores materials that are no such copies
    }
}

void UIEffectCanvas::VisitFields(FieldVisitor& fields) { fields("CustomSortOrder", CustomSortOrder); }
REGISTER_COMPONENT(UIEffectCanvas)
// The prefab has a canvas only to define the sorting order. So store that order and remove the canvas. The
// widget GameUIEffect applies the order to the particles.
void UIEffectCanvas::OnEnable() {
    auto canvas = Get<Canvas>();
    if (!canvas) return;
    CustomSortOrder = canvas->sortingOrder;
    DestroyNow(canvas);
}

void ParticleScale::VisitFields(FieldVisitor& fields) { fields("scale", scale); }
REGISTER_COMPONENT(ParticleScale)
// Stores the original scales of the children, so that repeated calls of OnEnable() have no further effect.
void ParticleScale::Awake() {
    for (auto& child : Owner()->Children())
        m_originalScales.emplace_back(child->GetTransform(), child->GetTransform()->LocalScale());
}
void ParticleScale::OnEnable() {
    for (auto& [child, originalScale] : m_originalScales)
        if (child) child->SetLocalScale(originalScale * scale);
}

void ParticleUnscaledTime::Awake() {
    for (auto& system : Owner()->GetAllBelow<ParticleSystem>()) system->unscaledTime = true;
}
REGISTER_COMPONENT(ParticleUnscaledTime)

}  // namespace KXGUI
