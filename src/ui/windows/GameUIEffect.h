#pragma once
#include "ui/toolkit/LazyLoad.h"
#include "ui/toolkit/ParticleEffects.h"
#include "ui/windows/GameUIComponent.h"

namespace QuarinGame {

// Plays an effect, such as a glow or a burst, in its place in a window: from its start whenever it is shown.
class GameUIEffect : public EngineCore::GameUIComponent {
public:
    SafeAction<> OnPlayEffect;  // it is there and begins

    GameUIEffect();

    void SetEffectPrefabName(const std::string& name);
    bool IsEffectEntityAvaliable(const std::string& name) const {
        return m_effect && m_effectPrefabName == name;
    }
    void ReplayEffect();

    void SetScale(float scale);                      // of the particles
    void SetRealScale(const Platform::Vec3& scale);  // of their objects
    void SetRotation(const Platform::Vec3& degrees);
    void SetRenderQueue(int sortingOrder);  // below 0: at its place in the window
    void SetFitUIScale(bool fit);           // to screens that are wider or narrower than the usual ones

protected:
    void OnShow(const Platform::Value&) override { Play(true); }
    void OnHide() override { Play(false); }
    void OnDispose() override { m_asset.Release(); }

private:
    void Place(const Platform::Ref<Platform::Object>& asset);
    void Play(bool play);
    void Fit();

    std::string m_effectPrefabName;
    Platform::Weak<Platform::SceneObject> m_effect;
    KXGUI::LazyAsset m_asset{Platform::Bind<&GameUIEffect::Place>(this)};
    float m_effectScale = 1;
    Platform::Vec3 m_realScale{1}, m_rotation{0};
    int m_renderQueue = -1;
};

}  // namespace QuarinGame
