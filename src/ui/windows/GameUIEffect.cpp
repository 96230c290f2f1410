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
    if (auto order = gameObject()->Get<UIEffectCanvas>()) m_renderQueue = order->CustomSortOrder;
    if (auto canvas = gameObject()->Get<Canvas>()) {
        m_renderQueue = canvas->sortingOrder;
        DestroyNow(canvas);
    }
}
void GameUIEffect::OnDispose() { EntityManager::Instance().DestroyEntity(m_effectEntity); }

void GameUIEffect::SetEffectPrefabName(const std::string& name) {
    if (IsEffectEntityAvaliable(name)) return OnPlayEffect();
    FreeEffect();
    if (name.empty()) return;
    m_effectEntity = EntityManager::Instance().AllocEntity(EntityType::Effect, name);
    m_effectEntity->OnEntityLoaded = Bind<&GameUIEffect::OnEffectLoaded>(this);
    m_effectEntity->LifeCycle = EntityLifecycle::MANUAL;
    m_effectEntity->Load();
}

static void SetParticles(const Weak<SceneObject>& effect, float size, const Vec3& realScale, int order) {
    auto scale = EngineCore::GameObjectUtil::GetOrAddComponent<UIEffectScale>(effect);
    scale->SetScale(size);
    scale->SetRealScale(realScale);
    scale->SetSortingOrder(order);
}
void GameUIEffect::FreeEffect() {
    if (auto effect = Effect()) SetParticles(effect, 1, Vec3(1), -1);
    EntityManager::Instance().FreeEntity(std::exchange(m_effectEntity, {}));
}

Weak<SceneObject> GameUIEffect::Effect() const {
    auto object = m_effectEntity ? m_effectEntity->EntityObject() : Weak<EntityObjectBase>();
    return object ? object->Owner() : Weak<SceneObject>();
}
void GameUIEffect::OnEffectLoaded() {
    if (!gameObject()) return FreeEffect();
    Mount(Ref<Object>(Effect().Get()), *this);
    Fit();
    Play(true);
}

void GameUIEffect::Play(bool play) {
    auto effect = Effect();
    if (!effect) return;
    m_effectEntity->SetVisible(play);
    if (!play) return;
    for (auto& tween : effect->GetAllBelow<UITweener>())
        if (tween->style <= UITweener::Style::OnShow) tween->ResetAndPlayForward();
    OnPlayEffect();
}
void GameUIEffect::ReplayEffect() {
    if (!Visible()) return;
    Play(false);
    Play(true);
}

void GameUIEffect::Fit() {
    auto effect = Effect();
    if (!effect) return;
    effect->GetTransform()->SetLocalEuler(m_rotation);
    SetParticles(effect, m_effectScale, m_realScale, m_renderQueue);
}
void GameUIEffect::SetScale(float scale) {
    m_effectScale = scale;
    Fit();
}
void GameUIEffect::SetRealScale(const Vec3& scale) {
    m_realScale = scale;
    Fit();
}
void GameUIEffect::SetRotation(const Vec3& degrees) {
    m_rotation = degrees;
    Fit();
}
void GameUIEffect::SetRenderQueue(int sortingOrder) {
    m_renderQueue = sortingOrder;
    Fit();
}
void GameUIEffect::SetFitUIScale(bool fit) {
    SetScale(fit ? EngineCore::FrameMgr::Instance().ScreenAspectRatio() / 1.775f : 1);
}

}  // namespace QuarinGame
