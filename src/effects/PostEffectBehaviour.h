#pragma once
#include "effects/PostEffectBase.h"
#include "platform/Component.h"

namespace QuarinGame {

// Beside a camera: runs its picture through those effects that are on. While none is, the camera
// draws as if this weren't there.
class PostEffectBehaviour final : public Platform::Component, public Platform::ImageHook {
public:
    PostEffectBehaviour();
    using Effects = std::vector<Platform::Ref<PostEffectBase>>;
    const Effects& GetPostEffectsList() const { return peblist; }  // by their types' numbers

    // None when that effect is of another class.
    template <class T>
    Platform::Weak<T> GetPostFX(EffectType type) const {
        return dynamic_cast<T*>(peblist.at(static_cast<size_t>(type)).Get());
    }
    // By its name in a scene's file; none when unknown.
    Platform::Weak<PostEffectBase> Find(std::string_view name) const;

    static Platform::Weak<Platform::Camera> NewCamera();  // of the effects that were enabled last
    // What the camera saw, while effects are drawn: the only picture that has depth.
    static const Platform::RenderTexture* CameraPicture();

    bool NeedsImage() const override;
    bool IsStill() const override;
    void OnImage(Platform::RenderTexture& picture, Platform::RenderTexture* to) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    Effects peblist;
    std::vector<PostEffectBase*> m_shown;  // those that were drawn last
};

}  // namespace QuarinGame
