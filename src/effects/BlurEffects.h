#pragma once
#include <tuple>

#include "effects/PostEffectBase.h"
#include "platform/render/CommandList.h"

namespace QuarinGame {

// Blurs a downsampled copy of the image with a separable filter, in several iterations.
class DownsampledBlur : public PostEffectBase {
public:
    int downsample = 1;  // number of times that width and height are halved
    float blurSize = 3;
    int blurIterations = 2;
    bool masked = false;  // leaves some parts sharp; which ones depends on the derived class

    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    using PostEffectBase::PostEffectBase;
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// A blur that can leave some objects of the scene sharp.
class BlurOptimized final : public DownsampledBlur {
public:
    using Objects = std::vector<Platform::Weak<Platform::SceneObject>>;
    static constexpr EffectType type = EffectType::BlurOptimized;
    BlurOptimized() : DownsampledBlur(type, "Hidden/KXE/FastBlur") {}
    float fade = 1;  // strength of the blur, 0 to 1

    void SetMaskGameObjects(const Objects& list);  // the sharp objects; used if "masked" is set
    void Update() override;
    void OnDispose() override;
    void ToParam(const Parameters& parameters) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;

    Objects m_maskGameObjectList;
    Platform::CommandList m_renderMaskCommandBuffer;
    Platform::Ref<Platform::RenderTexture> m_blurMaskTexture;
    bool m_lastMasked = false;  // whether the mask was ready in the last frame
};

// Blurs the image except where the mask is white. Used behind windows, and
// for the fog that players wipe away.
class BlurWithMask final : public DownsampledBlur {
public:
    static constexpr EffectType type = EffectType::BlurWithMask;
    BlurWithMask() : DownsampledBlur(type, "Hidden/PostFx/BlurWithMask") {}
    Platform::Ref<Platform::Texture> m_MaskTexture;  // ignored unless "masked" is set

    bool IsStill() const override { return m_drawnSettings == CurrentSettings(); }
    void ToParam(const Parameters& parameters) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;

    // downsample, blurSize, blurIterations, and how often the contents of the mask have changed.
    using Settings = std::tuple<int, float, int, uint32_t>;
    Settings CurrentSettings() const;
    Settings m_drawnSettings;  // of the last frame
};

// Shows the scene only where the mask is white. Elsewhere it can show outlines.
class DarkSceneWithMask final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::DarkSceneWithMask;
    DarkSceneWithMask() : PostEffectBase(type, "Hidden/PostFx/BlendWithMask") {}
    Platform::Ref<Platform::Texture> maskTex;  // null: everything is visible
    Platform::Colour moonlight{0, 0, 0, 1};    // colour of the outlines; black: no outlines

    void ToParam(const Parameters& parameters) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// The number of samples per pixel. Custom is no number: the field Samples is used instead.
enum class QualityPreset { Low = 4, Medium = 8, High = 12, Custom = 13 };

// Distorts the image like a wide-angle lens, more towards the border, and blurs it radially.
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
