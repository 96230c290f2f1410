#pragma once
#include "effects/PostEffectBase.h"
#include "platform/Component.h"

namespace QuarinGame {

// Applies full-screen effects to the camera on its object. Without active effects it costs nothing.
class PostEffectBehaviour final : public Platform::Component, public Platform::ImageHook {
public:
    PostEffectBehaviour();
    using Effects = std::vector<Platform::Ref<PostEffectBase>>;
    const Effects& GetPostEffectsList() const { return peblist; }  // indexed by EffectType

    // Null if the effect has another class.
    template <class T>
    Platform::Weak<T> GetPostFX(EffectType type) const {
        return dynamic_cast<T*>(peblist.at(static_cast<size_t>(type)).Get());
    }
    // By the name that scene files use. Null if unknown.
    Platform::Weak<PostEffectBase> Find(std::string_view name) const;

    // The camera of the last PostEffectBehaviour that was enabled.
    static Platform::Weak<Platform::Camera> LastEnabledCamera();
    // The image of the camera without effects, the only one with a depth buffer. Null except while effects
    // are drawn.
    static const Platform::RenderTexture* CameraImage();

    bool NeedsImage() const override;
    bool IsStill() const override;
    // Draws the image with all active effects to the target, or to the screen if that is null.
    void OnImage(Platform::RenderTexture& image, Platform::RenderTexture* target) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    Effects peblist;
    std::vector<PostEffectBase*> m_active;  // the effects that were applied to the last frame
};

}  // namespace QuarinGame
