#pragma once
#include "effects/PostEffectBase.h"
#include "platform/Component.h"

namespace QuarinGame {

// Applies full-screen effects to the image of the camera on the same object. While no effect is active, the
// camera draws directly to the screen.
class PostEffectBehaviour final : public Platform::Component, public Platform::ImageHook {
public:
    PostEffectBehaviour();
    using Effects = std::vector<Platform::Ref<PostEffectBase>>;
    const Effects& GetPostEffectsList() const { return peblist; }  // indexed by EffectType

    // Null if the effect of this type isn't a T.
    template <class T>
    Platform::Weak<T> GetPostFX(EffectType type) const {
        return dynamic_cast<T*>(peblist.at(static_cast<size_t>(type)).Get());
    }
    // Finds an effect by its name in scene files. Null if there is none.
    Platform::Weak<PostEffectBase> Find(std::string_view name) const;

    // The camera of the last PostEffectBehaviour that was enabled.
    static Platform::Weak<Platform::Camera> LastEnabledCamera();
    // The image of the camera without effects, the only one with a depth buffer. Null except while effects
    // are drawn.
    static const Platform::RenderTexture* CameraImage();

    // Whether any effect is active.
    bool NeedsImage() const override;
    // Whether the effects would change the same image in the same way again.
    bool IsStill() const override;
    // Draws the image with all active effects to the target, or to the screen if that is null.
    void OnImage(Platform::RenderTexture& image, Platform::RenderTexture* target) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    Effects peblist;                        // one instance of each effect, indexed by EffectType
    std::vector<PostEffectBase*> m_active;  // the effects that were applied to the last frame
};

}  // namespace QuarinGame
