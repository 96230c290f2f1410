#pragma once
#include "effects/PostEffectBase.h"
#include "platform/Component.h"

namespace QuarinGame {

// Applies full-screen effects to the image of the camera on the same object. While IsApply is false for all
// effects, the camera draws directly to the screen.
class PostEffectBehaviour final : public Platform::Component, public Platform::ImageHook {
public:
    PostEffectBehaviour();
    using Effects = std::vector<Platform::Ref<PostEffectBase>>;
    const Effects& GetPostEffectsList() const { return m_effects; }  // indexed by EffectType

    // Null if the effect of this type isn't a T.
    template <class T>
    Platform::Weak<T> GetPostFX(EffectType type) const {
        return dynamic_cast<T*>(m_effects.at(static_cast<size_t>(type)).Get());
    }
    // Finds an effect by its name in scene files. Null if there is none.
    Platform::Weak<PostEffectBase> Find(std::string_view name) const;

    // The camera of the last PostEffectBehaviour that was enabled.
    static Platform::Weak<Platform::Camera> LastEnabledCamera();
    // The camera's image before any effect, for effects that need its depth buffer. Null except while effects
    // are drawn.
    static const Platform::RenderTexture* CameraImage();

    // Whether IsApply is true for any effect.
    bool NeedsImage() const override;
    // Whether the effects would give the same result as in the last frame if the scene hasn't changed.
    bool IsStill() const override;
    // Draws the camera's image with the effects to the target (null: the screen).
    void OnImage(Platform::RenderTexture& image, Platform::RenderTexture* target) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    Effects m_effects;                            // one instance of each effect, indexed by EffectType
    std::vector<PostEffectBase*> m_drawnEffects;  // those that the last call of OnImage() drew
};

}  // namespace QuarinGame
