#include "effects/LightEffects.h"

#include "effects/PostEffectBehaviour.h"
#include "effects/RenderTexturePool.h"

namespace QuarinGame {

using namespace Platform;

namespace {
// Passes of the bloom shader.
enum BloomPass { AddBloom, ExtractBrightAreas, BlurVertically, BlurHorizontally };
}  // namespace

void XBloom::Draw(RenderTexture& source, RenderTexture* destination) {
    // A quarter of the screen's width and height is enough for a blurred image.
    int width = static_cast<int>(Camera::screenSize.x) / 4,
        height = static_cast<int>(Camera::screenSize.y) / 4;
    // Not from RenderTexturePool: that can return larger textures, in which the blur would be narrower.
    auto bloom = RenderTexture::Take(width, height), temporary = RenderTexture::Take(width, height);
    // Sets the parameters of all passes. The blur gets wider with each iteration.
    auto setParameters = [&](int iteration) {
        material->SetVector(strParameter,
                            {blurSize + static_cast<float>(iteration), 0, Threshhold, Intensity});
    };
    setParameters(/*iteration=*/0);  // ExtractBrightAreas needs the threshold.
    Blit(source, bloom.Get(), ExtractBrightAreas);
    for (int i = 0; i < blurIterations; ++i) {
        setParameters(i);
        Blit(*bloom, temporary.Get(), BlurVertically);
        Blit(*temporary, bloom.Get(), BlurHorizontally);
    }
    material->SetTexture(strBloom, bloom);
    Blit(source, destination, AddBloom);
    // The next effect may draw into this texture, so the material must no longer refer to it.
    material->SetTexture(strBloom, {});
    RenderTexture::GiveBack(bloom);
    RenderTexture::GiveBack(temporary);
}
void XBloom::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("Threshhold", Threshhold);
    fields("Intensity", Intensity);
    fields("blurSize", blurSize);
    fields("blurIterations", blurIterations);
}

void ScreenGlow::Draw(RenderTexture& source, RenderTexture* destination) {
    material->SetFloat("_Threshold", threshold);  // brightness above which an area glows
    material->SetTexture("_MaskTex", maskTex);    // white where areas may glow
    Blit(source, destination);
}
void ScreenGlow::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("threshold", threshold);
    fields("maskTex", maskTex);
}

void OutlineEffect::OnEnable() {
    Refresh();
    PostEffectBase::OnEnable();
}
// Prepares the commands that draw the outlined objects in a single colour.
void OutlineEffect::Refresh() {
    m_RenderCommand.RemoveAll();
    m_RenderCommand.ClearTarget(/*colour=*/true, /*depth=*/true, {0, 0, 0, 0});
    if (m_SrcRenders.empty()) return;
    auto silhouette = CreateMaterialFor("KXE/Outline/OutlineReplace");
    if (!silhouette) return;
    silhouette->SetColour("_Color", color);
    for (auto& renderer : m_SrcRenders) m_RenderCommand.Draw(renderer.Get(), silhouette);
}
void OutlineEffect::OnDispose() {
    PostEffectBase::OnDispose();
    m_BlurMaterial = nullptr;
}

// The outline is the part of a blurred silhouette that is outside the sharp one.
void OutlineEffect::Draw(RenderTexture& source, RenderTexture* destination) {
    if (!m_BlurMaterial) m_BlurMaterial = CreateMaterialFor("KXE/Outline/Blur");
    auto sharpSilhouette = RenderTexturePool::GetFullScreen();
    m_RenderCommand.Play(sharpSilhouette.Get());
    // The field `sample` scales the texture in which the silhouette is blurred.
    Vec2 size = glm::max(glm::floor(Camera::screenSize * sample), 1.0f);
    auto takeTexture = [&] {
        return RenderTexturePool::Get(static_cast<int>(size.x), static_cast<int>(size.y));
    };
    auto blurred = takeTexture();
    Device::Get().Blit(*sharpSilhouette, blurred.Get());
    for (int i = 0; m_BlurMaterial && i < iteration; ++i) {
        auto next = takeTexture();
        // How far from each pixel the blur reads its neighbours, in pixels.
        float offset = static_cast<float>(i) * spread + 0.5f;
        m_BlurMaterial->SetVector("_Offset", {offset / size.x, offset / size.y, 0, 0});
        Device::Get().Blit(*blurred, next.Get(), m_BlurMaterial.Get());
        RenderTexturePool::Release(blurred);
        blurred = next;
    }
    material->SetTexture("_StencilMap", sharpSilhouette);
    material->SetTexture("_BlurMap", blurred);
    material->SetFloat("_Intensity", intensity);
    Blit(source, destination);
    RenderTexturePool::Release(blurred);
    RenderTexturePool::Release(sharpSilhouette);
}
void OutlineEffect::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("sample", sample);
    fields("spread", spread);
    fields("iteration", iteration);
    fields("intensity", intensity);
    fields("color", color);
    fields("m_SrcRenders", m_SrcRenders);
}

void EdgeDetection::Draw(RenderTexture& source, RenderTexture* destination) {
    auto camera = Camera::BeingDrawn();
    auto* cameraImage = PostEffectBehaviour::CameraImage();
    material->SetVector("_Sensitivity", {sensitivityDepth, sensitivityNormals, 0, 0});
    material->SetFloat("_BgFade", edgesOnly);  // how much the background colour replaces the image
    material->SetFloat("_SampleDistance", sampleDist);
    material->SetColour("_BgColor", edgesOnlyBgColor);
    material->SetFloat("_Exponent", edgeExp);  // for the opacity of the lines; above 1, weak edges fade
    material->SetFloat("_Threshold", lumThreshold);
    material->SetTexture("_DepthTex", cameraImage ? cameraImage->Depth() : nullptr);
    material->SetVector("_ZRange", {camera->nearest, camera->farthest, 0, 0});
    Blit(source, destination, static_cast<int>(mode));  // The shader's passes are in the order of the enum.
}
void EdgeDetection::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("mode", mode);
    fields("sensitivityDepth", sensitivityDepth);
    fields("sensitivityNormals", sensitivityNormals);
    fields("lumThreshold", lumThreshold);
    fields("edgeExp", edgeExp);
    fields("sampleDist", sampleDist);
    fields("edgesOnly", edgesOnly);
    fields("edgesOnlyBgColor", edgesOnlyBgColor);
}

}  // namespace QuarinGame
