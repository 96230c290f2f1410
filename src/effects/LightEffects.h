#pragma once
#include "effects/PostEffectBase.h"
#include "platform/render/CommandList.h"

namespace QuarinGame {

// What is bright shines beyond its edge.
class XBloom final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::Bloom;
    XBloom() : PostEffectBase(type, "Hidden/MobileBloom") {}
    float Threshhold = 0, Intensity = 0.3f, blurSize = 1;
    int blurIterations = 1;

    void ToParam(const Parameters& parameters) override { Take(parameters, Threshhold, Intensity); }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    static constexpr const char *strParameter = "_Parameter", *strBloom = "_Bloom";
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// The same in a single pass, and only where the mask is white.
class ScreenGlow final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::ScreenGlow;
    ScreenGlow() : PostEffectBase(type, "Effects/ScreenGlow") {}
    float threshold = 1;
    Platform::Ref<Platform::Texture> maskTex;  // none: everywhere

    void ToParam(const Parameters& parameters) override { Take(parameters, threshold, maskTex); }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// A soft line around some objects of the scene. Call Refresh after another choice of them or another colour.
class OutlineEffect final : public PostEffectBase {
public:
    using Renderers = std::vector<Platform::Weak<Platform::Renderer>>;
    static constexpr EffectType type = EffectType::OutlineEffect;
    OutlineEffect() : PostEffectBase(type, "KXE/Outline/Outline") {}
    float sample = 0.25f;  // of the screen's size, while it is blurred
    float spread = 0.5f;   // by how much each blur is wider than the one before
    int iteration = 2;
    float intensity = 1;
    Platform::Colour color{0, 0, 0, 0};
    Renderers m_SrcRenders;

    void OnEnable() override;
    void Refresh() override;
    void OnDispose() override;
    void ToParam(const Parameters& parameters) override {
        Take(parameters, sample, spread, iteration, intensity, color, m_SrcRenders);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;

    Platform::Ref<Platform::Material> m_BlurMaterial;
    Platform::CommandList m_RenderCommand;
};

enum class EdgeDetectMode {
    TriangleDepthNormals,
    RobertsCrossDepthNormals,
    SobelDepth,
    SobelDepthThin,
    TriangleLuminance
};
constexpr std::array<const char*, 5> NamesOf(EdgeDetectMode) {
    return {"triangleDepthNormals", "robertsCrossDepthNormals", "sobelDepth", "sobelDepthThin",
            "triangleLuminance"};
}

// Draws lines where the distance changes, or in the last mode the brightness.
class EdgeDetection final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::EdgeDetection;
    EdgeDetection() : PostEffectBase(type, "Hidden/EdgeDetect") {}
    EdgeDetectMode mode = EdgeDetectMode::SobelDepthThin;
    float sensitivityDepth = 1, sensitivityNormals = 1;
    float lumThreshold = 0.2f;
    float edgeExp = 1;
    float sampleDist = 1;  // pixels
    float edgesOnly = 0;   // how much the picture gives way to the colour
    Platform::Colour edgesOnlyBgColor;

    void ToParam(const Parameters& parameters) override {
        Take(parameters, mode, sensitivityDepth, sensitivityNormals, lumThreshold, edgeExp, sampleDist,
             edgesOnly, edgesOnlyBgColor);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

}  // namespace QuarinGame
