#pragma once
#include "effects/PostEffectBase.h"
#include "platform/render/CommandList.h"

namespace QuarinGame {

// Blurs a downsampled copy of the image with a separable filter, in several iterations.
class DownsampledBlur : public PostEffectBase {
public:
    int downsample = 1;  // number of times that width and height are halved
    float blurSize = 3;  // distance between the samples of the filter, in pixels of the full-size image
    int blurIterations = 2;
    bool masked = false;  // whether parts of the image stay sharp; the derived class defines which ones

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

    // Sets the objects that stay sharp while `masked` is true. An empty list sets `masked` to false.
    void SetMaskGameObjects(const Objects& list);
    void Update() override;
    void OnDispose() override;
    void ToParam(const Parameters& parameters) override;  // sets the fields
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;

    Objects m_maskGameObjectList;                              // these objects stay sharp
    Platform::CommandList m_renderMaskCommandBuffer;           // draws the objects into the mask
    Platform::Ref<Platform::RenderTexture> m_blurMaskTexture;  // white: blurred, black: sharp
    bool m_lastMasked = false;                                 // whether a mask was used in the last frame
};

// Blurs the image, but leaves it sharp where the mask is white (in BlurOptimized, where it is black). Used
// behind windows and for fog that players wipe away.
class BlurWithMask final : public DownsampledBlur {
public:
    static constexpr EffectType type = EffectType::BlurWithMask;
    BlurWithMask() : DownsampledBlur(type, "Hidden/PostFx/BlurWithMask") {}
    Platform::Ref<Platform::Texture> m_MaskTexture;  // ignored while `masked` is false

    // True if a new blur of the same image would look like the last one.
    bool IsStill() const override { return m_drawnSettings == CurrentSettings(); }
    void ToParam(const Parameters& parameters) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;

    struct Settings {
        int downsample = 0;
        float blurSize = 0;
        int blurIterations = 0;
        uint32_t maskRevision = 0;  // changes with the contents of the mask; 0: no mask
        friend bool operator==(const Settings&, const Settings&) = default;
    };
    Settings CurrentSettings() const;
    Settings m_drawnSettings;  // when the effect was last drawn
};

// Shows the scene only where the mask is white. The rest is black, or dim and in a single colour.
class DarkSceneWithMask final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::DarkSceneWithMask;
    DarkSceneWithMask() : PostEffectBase(type, "Hidden/PostFx/BlendWithMask") {}
    Platform::Ref<Platform::Texture> maskTex;  // null: everything is visible
    Platform::Colour moonlight{0, 0, 0, 1};    // tints the rest of the scene; black hides it

    void ToParam(const Parameters& parameters) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// The values are numbers of samples per pixel, except Custom, which stands for LensDistortionBlur::Samples.
enum class QualityPreset { Low = 4, Medium = 8, High = 12, Custom = 13 };

// Distorts the image like a wide-angle lens, more towards the border, and blurs it radially.
class LensDistortionBlur final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::LensDistortionBlur;
    LensDistortionBlur() : PostEffectBase(type, "Hidden/ColorFx/LensDistortionBlur") {}
    QualityPreset Quality = QualityPreset::Medium;
    int Samples = 10;              // used if Quality is Custom
    float Distortion = 0.2f;       // grows with the square of the distance from the centre
    float CubicDistortion = 0.6f;  // grows with the cube of this distance
    float Scale = 0.8f;            // visible part of the image; below 1 enlarges it

    void ToParam(const Parameters& parameters) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

}  // namespace QuarinGame
