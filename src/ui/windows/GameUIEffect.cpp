#include "ui/windows/GameUIEffect.h"

#include "engine/kernel/GameObjectUtil.h"
#include "platform/canvas/Canvas.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/Mount.h"

namespace QuarinGame {

using namespace Platform;
using KXGUI::UIEffectCanvas;
using KXGUI::UIEffectScale;

GameUIEffect::GameUIEffect() {
    if (auto order = gameObject()->Get<UIEffectCanvas>()) m_renderQueue = order->CustomSortOrder;
    if (auto canvas = gameObject()->Get<Canvas>()) {
        m_renderQueue = canvas->sortingOrder;
        DestroyNow(canvas);
    }
}

void GameUIEffect::SetEffectPrefabName(const std::string& name) {
    if (IsEffectEntityAvaliable(name)) return OnPlayEffect();
    m_effectPrefabName = name;
    m_asset.Want(name);
}

void GameUIEffect::Place(const Ref<Object>& asset) {
    m_effect = Mount(asset, *this);
    if (!m_effect) return;
    Fit();
    Play(true);
}

void GameUIEffect::Play(bool play) {
    if (!m_effect) return;
    m_effect->SetActive(play);
    if (play) OnPlayEffect();
}
void GameUIEffect::ReplayEffect() {
    if (!Visible()) return;
    Play(false);
    Play(true);
}

void GameUIEffect::Fit() {
    if (!m_effect) return;
    m_effect->GetTransform()->SetLocalEuler(m_rotation);
    auto scale = EngineCore::GameObjectUtil::GetOrAddComponent<UIEffectScale>(m_effect);
    scale->SetScale(m_effectScale);
    scale->SetRealScale(m_realScale);
    scale->SetSortingOrder(m_renderQueue);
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
