#include "effects/LightEffects.h"

#include "effects/PostEffectBehaviour.h"
#include "effects/RenderTexturePool.h"

namespace QuarinGame {

using namespace Platform;

void XBloom::Draw(RenderTexture& source, RenderTexture* destination) {
    int width = static_cast<int>(Camera::screenSize.x) / 4,
        height = static_cast<int>(Camera::screenSize.y) / 4;
    auto light = RenderTexturePool::Get(width, height), between = RenderTexturePool::Get(width, height);
    auto spread = [&](int wider) {
        material->SetVector(strParameter, {blurSize + static_cast<float>(wider), 0, Threshhold, Intensity});
    };
    spread(0);
    Blit(source, light.Get(), 1);
    for (int i = 0; i < blurIterations; ++i) {
        spread(i);
        Blit(*light, between.Get(), 2);
        Blit(*between, light.Get(), 3);
    }
    material->SetTexture(strBloom, light);
    Blit(source, destination, 0);
    material->SetTexture(strBloom, {});  // the next frame may use it as a render target
    RenderTexturePool::Release(light);
    RenderTexturePool::Release(between);
}
void XBloom::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("Threshhold", Threshhold);
    fields("Intensity", Intensity);
    fields("blurSize", blurSize);
    fields("blurIterations", blurIterations);
}

void ScreenGlow::Draw(RenderTexture& source, RenderTexture* destination) {
    material->SetFloat("_Threshold", threshold);
    material->SetTexture("_MaskTex", maskTex);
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
void OutlineEffect::Refresh() {
    m_RenderCommand.Empty();
    m_RenderCommand.Clear(true, true, {0, 0, 0, 0});
    if (m_SrcRenders.empty()) return;
    auto silhouette = MaterialOf("KXE/Outline/OutlineReplace");
    if (!silhouette) return;
    silhouette->SetColour("_Color", color);
    for (auto& renderer : m_SrcRenders) m_RenderCommand.Draw(renderer.Get(), silhouette);
}
void OutlineEffect::OnDispose() {
    PostEffectBase::OnDispose();
    m_BlurMaterial = nullptr;
}

void OutlineEffect::Draw(RenderTexture& source, RenderTexture* destination) {
    if (!m_BlurMaterial) m_BlurMaterial = MaterialOf("KXE/Outline/Blur");
    auto solidSilhouette = RenderTexturePool::GetFullScreen();
    m_RenderCommand.Play(solidSilhouette.Get());
    Vec2 size = glm::max(glm::floor(Camera::screenSize * sample), 1.0f);
    auto take = [&] { return RenderTexturePool::Get(static_cast<int>(size.x), static_cast<int>(size.y)); };
    auto blurred = take();
    Device::Get().Blit(*solidSilhouette, blurred.Get());
    for (int i = 0; m_BlurMaterial && i < iteration; ++i) {
        auto wider = take();
        float offset = static_cast<float>(i) * spread + 0.5f;
        m_BlurMaterial->SetVector("_Offset", {offset / size.x, offset / size.y, 0, 0});
        Device::Get().Blit(*blurred, wider.Get(), m_BlurMaterial.Get());
        RenderTexturePool::Release(blurred);
        blurred = wider;
    }
    material->SetTexture("_StencilMap", solidSilhouette);
    material->SetTexture("_BlurMap", blurred);
    material->SetFloat("_Intensity", intensity);
    Blit(source, destination);
    RenderTexturePool::Release(blurred);
    RenderTexturePool::Release(solidSilhouette);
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
    auto* seen = PostEffectBehaviour::CameraPicture();
    material->SetVector("_Sensitivity", {sensitivityDepth, sensitivityNormals, 1, sensitivityNormals});
    material->SetFloat("_BgFade", edgesOnly);
    material->SetFloat("_SampleDistance", sampleDist);
    material->SetColour("_BgColor", edgesOnlyBgColor);
    material->SetFloat("_Exponent", edgeExp);
    material->SetFloat("_Threshold", lumThreshold);
    material->SetTexture("_DepthTex", seen ? seen->Depth() : nullptr);
    material->SetVector("_ZRange", {camera->nearest, camera->farthest, 0, 0});
    Blit(source, destination, static_cast<int>(mode));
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
