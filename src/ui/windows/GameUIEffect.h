#pragma once
#include "engine/entities/EntityBase.h"
#include "ui/windows/GameUIComponent.h"

namespace QuarinGame {

// Plays an effect, such as a glow or a burst of particles, at a place in a window. It starts anew each time
// the widget is shown.
class GameUIEffect : public EngineCore::GameUIComponent {
public:
    SafeAction<> OnPlayEffect;  // runs each time the effect starts

    GameUIEffect();

    void SetEffectPrefabName(const std::string& name);
    bool IsEffectEntityAvaliable(const std::string& name) const {
        return m_effectEntity && m_effectEntity->EntityObject() && m_effectEntity->AssetName == name;
    }
    void ReplayEffect();

    void SetScale(float scale);                      // of the particles
    void SetRealScale(const Platform::Vec3& scale);  // of the objects that emit them
    void SetRotation(const Platform::Vec3& degrees);
    void SetRenderQueue(
        int sortingOrder);         // below 0: particles are drawn at the widget's place in the canvas
    void SetFitUIScale(bool fit);  // scales with the aspect ratio of the screen

protected:
    void OnShow(const Platform::Value&) override { Play(true); }
    void OnHide() override { Play(false); }
    void OnDispose() override;

private:
    Platform::Weak<Platform::SceneObject> Effect() const;  // null until it has loaded
    void FreeEffect();
    void OnEffectLoaded();
    void Play(bool play);
    void Fit();

    Platform::Weak<EntityBase> m_effectEntity;
    float m_effectScale = 1;
    Platform::Vec3 m_realScale{1}, m_rotation{0};
    int m_renderQueue = -1;
};

}  // namespace QuarinGame
