#pragma once
#include "engine/entities/EntityBase.h"
#include "ui/windows/GameUIComponent.h"

namespace QuarinGame {

// Plays an effect, such as a glow or a burst of particles, at the position of the widget. The effect starts
// again each time the widget is shown.
class GameUIEffect : public EngineCore::GameUIComponent {
public:
    SafeAction<> OnPlayEffect;  // called when the effect starts, or is set again by SetEffectPrefabName()

    GameUIEffect();

    // Loads an effect, then starts it. If the same effect has loaded already, only calls OnPlayEffect. An
    // empty name removes the effect.
    void SetEffectPrefabName(const std::string& name);
    // Whether the effect with this name is set and has loaded.
    bool IsEffectEntityAvaliable(const std::string& name) const {
        return m_effectEntity && m_effectEntity->EntityObject() && m_effectEntity->AssetName == name;
    }
    void ReplayEffect();  // starts the effect again from its beginning, if the widget is visible

    void SetScale(float scale);  // scales each particle, but not the distances between them
    void SetRealScale(const Platform::Vec3& scale);  // scales the whole effect
    void SetRotation(const Platform::Vec3& degrees);
    // Draws the particles above all canvases with a lower sorting order. With an order below 0, they are part
    // of the window's canvas instead, at the widget's place among the graphics.
    void SetRenderQueue(int sortingOrder);
    // True: the wider the screen, the larger the particles. False: resets them to their original size.
    void SetFitUIScale(bool fit);

protected:
    void OnShow(const Platform::Value&) override { StartEffect(); }
    void OnHide() override { HideEffect(); }
    void OnDispose() override;

private:
    Platform::Weak<Platform::SceneObject> EffectObject() const;  // null until the effect has loaded
    void FreeEffect();  // returns the effect to EntityManager, which keeps it for reuse
    void OnEffectLoaded();
    // These do nothing until the effect has loaded.
    void StartEffect();  // shows the effect and plays its tweens
    void HideEffect();
    void ApplySettings();  // passes the scales, the rotation and the sorting order to the effect

    Platform::Weak<EntityBase> m_effectEntity;     // loads and holds the effect's object; null if none is set
    float m_effectScale = 1;                       // see SetScale()
    Platform::Vec3 m_realScale{1}, m_rotation{0};  // see SetRealScale(); rotation in degrees
    int m_renderQueue = -1;                        // sorting order, see SetRenderQueue()
};

}  // namespace QuarinGame
