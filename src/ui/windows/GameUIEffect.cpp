#include "ui/windows/GameUIEffect.h"

#include "engine/entities/EntityManager.h"
#include "engine/kernel/GameObjectUtil.h"
#include "platform/canvas/Canvas.h"
#include "ui/toolkit/ParticleEffects.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/Mount.h"

namespace QuarinGame {

using namespace Platform;
using KXGUI::UIEffectCanvas;
using KXGUI::UIEffectScale;
using KXGUI::UITweener;

GameUIEffect::GameUIEffect() {
    // m_renderQueue is the sorting order of the particles. In prefabs, a UIEffectCanvas or a canvas on this
    // object defines it. Such a canvas has no other purpose, so remove it.
    if (auto order = gameObject()->Get<UIEffectCanvas>()) m_renderQueue = order->CustomSortOrder;
    if (auto canvas = gameObject()->Get<Canvas>()) {
        m_renderQueue = canvas->sortingOrder;
        DestroyNow(canvas);
    }
}
// Unlike FreeEffect(), this doesn't keep the effect for reuse.
void GameUIEffect::OnDispose() { EntityManager::Instance().DestroyEntity(m_effectEntity); }

void GameUIEffect::SetEffectPrefabName(const std::string& name) {
    if (IsEffectEntityAvaliable(name)) return OnPlayEffect();  // already loaded: only calls the callback
    FreeEffect();
    if (name.empty()) return;
    m_effectEntity = EntityManager::Instance().AllocEntity(EntityType::Effect, name);
    m_effectEntity->OnEntityLoaded = Bind<&GameUIEffect::OnEffectLoaded>(this);
    m_effectEntity->LifeCycle = EntityLifecycle::MANUAL;  // exists until FreeEffect()
    m_effectEntity->Load();
}

// `scale` only resizes the particles; `realScale` also scales the distances between them.
static void SetUpParticles(const Weak<SceneObject>& effect, float scale, const Vec3& realScale,
                           int sortingOrder) {
    auto settings = EngineCore::GameObjectUtil::GetOrAddComponent<UIEffectScale>(effect);
    settings->SetScale(scale);
    settings->SetRealScale(realScale);
    settings->SetSortingOrder(sortingOrder);
}
void GameUIEffect::FreeEffect() {
    // EntityManager keeps the object for reuse, so reset its settings. -1 means no sorting order of its own.
    if (auto effect = EffectObject()) SetUpParticles(effect, 1, Vec3(1), /*sortingOrder=*/-1);
    EntityManager::Instance().FreeEntity(std::exchange(m_effectEntity, {}));
}

// The scene object of the effect. EntityObject() is a component on it.
Weak<SceneObject> GameUIEffect::EffectObject() const {
    auto component = m_effectEntity ? m_effectEntity->EntityObject() : Weak<EntityObjectBase>();
    return component ? component->Owner() : Weak<SceneObject>();
}
void GameUIEffect::OnEffectLoaded() {
    if (!gameObject()) return FreeEffect();  // The window was destroyed while the effect was loading.
    Mount(Ref<Object>(EffectObject().Get()), *this);  // puts the effect below this widget's object
    ApplySettings();
    StartEffect();
}

void GameUIEffect::StartEffect() {
    auto effect = EffectObject();
    if (!effect) return;
    m_effectEntity->SetVisible(true);
    for (auto& tween : effect->GetAllBelow<UITweener>())
        if (tween->style != UITweener::Style::OnHide && tween->style != UITweener::Style::OnPress)
            tween->ResetAndPlayForward();
    OnPlayEffect();
}
void GameUIEffect::HideEffect() {
    if (EffectObject()) m_effectEntity->SetVisible(false);
}
void GameUIEffect::ReplayEffect() {
    if (!Visible()) return;
    HideEffect();
    StartEffect();
}

void GameUIEffect::ApplySettings() {
    auto effect = EffectObject();
    if (!effect) return;
    effect->GetTransform()->SetLocalEuler(m_rotation);
    SetUpParticles(effect, m_effectScale, m_realScale, m_renderQueue);
}
void GameUIEffect::SetScale(float scale) {
    m_effectScale = scale;
    ApplySettings();
}
void GameUIEffect::SetRealScale(const Vec3& scale) {
    m_realScale = scale;
    ApplySettings();
}
void GameUIEffect::SetRotation(const Vec3& degrees) {
    m_rotation = degrees;
    ApplySettings();
}
void GameUIEffect::SetRenderQueue(int sortingOrder) {
    m_renderQueue = sortingOrder;
    ApplySettings();
}
void GameUIEffect::SetFitUIScale(bool fit) {
    constexpr float designAspectRatio = 1.775f;  // of the 1136 x 640 pixels that windows are designed for
    SetScale(fit ? EngineCore::FrameMgr::Instance().ScreenAspectRatio() / designAspectRatio : 1);
}

}  // namespace QuarinGame
