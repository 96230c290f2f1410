#pragma once
#include <tuple>

#include "effects/PostEffectBase.h"
#include "platform/render/CommandList.h"

namespace QuarinGame {

// Blurs a smaller copy of the picture, up and down and then sideways, several times.
class DownsampledBlur : public PostEffectBase {
public:
    int downsample = 1;  // how often the sides are halved
    float blurSize = 3;
    int blurIterations = 2;
    bool masked = false;

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    using PostEffectBase::PostEffectBase;
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// Can leave some objects of the scene sharp.
class BlurOptimized final : public DownsampledBlur {
public:
    using Objects = std::vector<Platform::Weak<Platform::SceneObject>>;
    static constexpr EffectType type = EffectType::BlurOptimized;
    BlurOptimized() : DownsampledBlur(type, "Hidden/KXE/FastBlur") {}
    float fade = 1;

    void SetMaskGameObjects(const Objects& list);
    void Update() override;
    void OnDispose() override;
    void ToParam(const Parameters& parameters) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;

    Objects m_maskGameObjectList;
    Platform::CommandList m_renderMaskCommandBuffer;
    Platform::Ref<Platform::RenderTexture> m_blurMaskTexture;
    bool m_lastMasked = false;
};

// Blurs the scene behind a window, and the fog that players wipe away: sharp where the mask is white.
class BlurWithMask final : public DownsampledBlur {
public:
    static constexpr EffectType type = EffectType::BlurWithMask;
    BlurWithMask() : DownsampledBlur(type, "Hidden/PostFx/BlurWithMask") {}
    Platform::Ref<Platform::Texture> m_MaskTexture;  // counts only when masked

    bool IsStill() const override { return m_drawn == Present(); }
    void ToParam(const Parameters& parameters) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;

    // Three numbers, and that of the mask's last change.
    using Settings = std::tuple<int, float, int, uint32_t>;
    Settings Present() const;
    Settings m_drawn;
};

// Shows the scene only where the mask is white, and elsewhere no more than its outlines.
class DarkSceneWithMask final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::DarkSceneWithMask;
    DarkSceneWithMask() : PostEffectBase(type, "Hidden/PostFx/BlendWithMask") {}
    Platform::Ref<Platform::Texture> maskTex;  // none: all is lit
    Platform::Colour moonlight{0, 0, 0, 1};    // in which the outlines show; black: they don't

    void ToParam(const Parameters& parameters) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// The number of copies that are laid over each other; Custom takes it from Samples.
enum class QualityPreset { Low = 4, Medium = 8, High = 12, Custom = 13 };

class LensDistortionBlur final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::LensDistortionBlur;
    LensDistortionBlur() : PostEffectBase(type, "Hidden/ColorFx/LensDistortionBlur") {}
    QualityPreset Quality = QualityPreset::Medium;
    int Samples = 10;
    float Distortion = 0.2f, CubicDistortion = 0.6f, Scale = 0.8f;

    void ToParam(const Parameters& parameters) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

}  // namespace QuarinGame
