#pragma once
#include "effects/PostEffectBase.h"
#include "platform/render/CommandList.h"

namespace QuarinGame {

// Makes bright areas glow beyond their edges.
class XBloom final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::Bloom;
    XBloom() : PostEffectBase(type, "Hidden/MobileBloom") {}
    float Threshhold = 0;  // (sic) brightness above which an area glows, 0 to 1
    float Intensity = 0.3f;
    float blurSize = 1;  // distance between the samples of the blur, in pixels of the downsampled image
    int blurIterations = 1;

    void ToParam(const Parameters& parameters) override { ReadParameters(parameters, Threshhold, Intensity); }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    // Properties of the shader: the settings above as a vector, and the blurred bright areas.
    static constexpr const char *strParameter = "_Parameter", *strBloom = "_Bloom";
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// Like XBloom, but in a single pass. Can be limited to the white areas of a mask.
class ScreenGlow final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::ScreenGlow;
    ScreenGlow() : PostEffectBase(type, "Effects/ScreenGlow") {}
    float threshold = 1;                       // brightness above which an area glows, 0 to 1
    Platform::Ref<Platform::Texture> maskTex;  // null: glows everywhere

    void ToParam(const Parameters& parameters) override { ReadParameters(parameters, threshold, maskTex); }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// Draws soft outlines around objects of the scene. After a change of `color` or m_SrcRenders, call Refresh().
class OutlineEffect final : public PostEffectBase {
public:
    using Renderers = std::vector<Platform::Weak<Platform::Renderer>>;
    static constexpr EffectType type = EffectType::OutlineEffect;
    OutlineEffect() : PostEffectBase(type, "KXE/Outline/Outline") {}
    float sample = 0.25f;  // size of the texture in which the outline is blurred, relative to the screen
    float spread = 0.5f;   // growth of the blur per iteration, in pixels of this texture
    int iteration = 2;
    float intensity = 1;
    Platform::Colour color{0, 0, 0, 0};
    Renderers m_SrcRenders;  // of the outlined objects

    void OnEnable() override;
    void Refresh() override;
    void OnDispose() override;
    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, sample, spread, iteration, intensity, color, m_SrcRenders);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;

    Platform::Ref<Platform::Material> m_BlurMaterial;
    Platform::CommandList m_RenderCommand;  // draws the silhouettes of the objects
};

// How edges are found: the filter, and whether it compares depth, surface angles (normals) or brightness.
enum class EdgeDetectMode {
    TriangleDepthNormals,
    RobertsCrossDepthNormals,
    SobelDepth,
    SobelDepthThin,  // draws only on the far side of an edge
    TriangleLuminance
};
// Names in scene files.
constexpr std::array<const char*, 5> NamesOf(EdgeDetectMode) {
    return {"triangleDepthNormals", "robertsCrossDepthNormals", "sobelDepth", "sobelDepthThin",
            "triangleLuminance"};
}

// Draws black lines along the edges of objects.
class EdgeDetection final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::EdgeDetection;
    EdgeDetection() : PostEffectBase(type, "Hidden/EdgeDetect") {}
    EdgeDetectMode mode = EdgeDetectMode::SobelDepthThin;
    float sensitivityDepth = 1;    // to changes of the distance from the camera
    float sensitivityNormals = 1;  // to changes of the surface's angle
    float lumThreshold = 0.2f;     // for TriangleLuminance: the smallest change of brightness that is an edge
    float edgeExp = 1;             // exponent for the opacity of the lines; above 1, weak edges fade
    float sampleDist = 1;          // distance between the compared points, in pixels
    float edgesOnly = 0;           // 0 to 1: how much the background colour replaces the image
    Platform::Colour edgesOnlyBgColor;

    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, mode, sensitivityDepth, sensitivityNormals, lumThreshold, edgeExp,
                       sampleDist, edgesOnly, edgesOnlyBgColor);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

}  // namespace QuarinGame
