#include "effects/BlurEffects.h"

#include <algorithm>

#include "platform/SceneObject.h"

namespace QuarinGame {

using namespace Platform;

void DownsampledBlur::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("downsample", downsample);
    fields("blurSize", blurSize);
    fields("blurIterations", blurIterations);
    fields("masked", masked);
}

namespace {
// Passes of the blur shaders. Combine mixes the blurred with the original image, as the mask requires. Only
// the shader of BlurOptimized has DrawSilhouette: it draws an object in black into the mask of the effect.
enum BlurPass { Downsample, BlurVertically, BlurHorizontally, Combine, DrawSilhouette };
}  // namespace

void DownsampledBlur::Draw(RenderTexture& source, RenderTexture* destination) {
    int halvings = std::clamp(downsample, 0, 15);  // of width and height
    float scale = 1.0f / static_cast<float>(1 << halvings);
    auto takeSmallTexture = [&] {
        return RenderTexture::Take(std::max(source.Width() >> halvings, 1),
                                   std::max(source.Height() >> halvings, 1));
    };
    auto blurred = takeSmallTexture(), temporary = takeSmallTexture();
    material->SetTexture("_OriginTex", &source);
    Blit(source, blurred.Get(), Downsample);
    for (int i = 0; i < blurIterations; ++i) {
        // Distance between the samples, in pixels of the small texture. Grows with each iteration.
        float spread = blurSize * scale + static_cast<float>(i);
        material->SetVector("_Parameter", {spread, 0, 0, 0});
        Blit(*blurred, temporary.Get(), BlurVertically);
        Blit(*temporary, blurred.Get(), BlurHorizontally);
    }
    Blit(*blurred, destination, Combine);
    RenderTexture::GiveBack(temporary);
    RenderTexture::GiveBack(blurred);
}

// Prepares the commands that draw the mask: it is white where the blur is applied, and black where the listed
// objects stay sharp.
void BlurOptimized::SetMaskGameObjects(const Objects& list) {
    m_maskGameObjectList = list;
    m_renderMaskCommandBuffer.RemoveAll();
    if (list.empty()) masked = false;
    CreateMaterial();  // Fails while the shader is still loading. Update() tries again later.
    if (list.empty() || !material) return;
    if (!m_blurMaskTexture)
        m_blurMaskTexture = Make<RenderTexture>(static_cast<int>(Camera::screenSize.x),
                                                static_cast<int>(Camera::screenSize.y));
    m_renderMaskCommandBuffer.ClearTarget(/*colour=*/true, /*depth=*/true, {1, 1, 1, 1});
    for (auto& object : list) {
        if (!object) continue;
        for (auto& renderer : object->GetAllBelow<Renderer>())
            m_renderMaskCommandBuffer.Draw(renderer.Get(), material, /*part=*/0, DrawSilhouette);
    }
}
void BlurOptimized::Update() {
    if (masked && !m_lastMasked) SetMaskGameObjects(m_maskGameObjectList);
    m_lastMasked = masked && m_blurMaskTexture;  // The texture is null if the shader hasn't loaded yet.
}
void BlurOptimized::OnDispose() {
    PostEffectBase::OnDispose();
    m_renderMaskCommandBuffer.RemoveAll();
    m_blurMaskTexture = nullptr;
    m_lastMasked = false;
}

void BlurOptimized::Draw(RenderTexture& source, RenderTexture* destination) {
    if (m_maskGameObjectList.empty()) masked = false;
    if (masked && m_blurMaskTexture) m_renderMaskCommandBuffer.Play(m_blurMaskTexture.Get());
    material->SetFloat("_Fade", fade);  // strength of the blur, from 0 (no blur) to 1
    // Without a mask, the whole image is blurred.
    material->SetTexture("_BlendTex", masked ? m_blurMaskTexture : nullptr);
    DownsampledBlur::Draw(source, destination);
}
void BlurOptimized::ToParam(const Parameters& parameters) {
    Objects objects = m_maskGameObjectList;
    ReadParameters(parameters, blurIterations, blurSize, downsample, fade, masked, objects);
    bool hasObjects = parameters.size() > 5;  // The objects are the sixth parameter.
    if (hasObjects) SetMaskGameObjects(objects);
}
void BlurOptimized::VisitFields(FieldVisitor& fields) {
    DownsampledBlur::VisitFields(fields);
    fields("fade", fade);
    fields("m_maskGameObjectList", m_maskGameObjectList);
}

// While neither these settings nor the scene change, the camera reuses the last blurred image.
BlurWithMask::Settings BlurWithMask::CurrentSettings() const {
    return {downsample, blurSize, blurIterations, masked && m_MaskTexture ? m_MaskTexture->Revision() : 0};
}
void BlurWithMask::Draw(RenderTexture& source, RenderTexture* destination) {
    m_drawnSettings = CurrentSettings();
    // White parts of this mask stay sharp, unlike in BlurOptimized. Without a mask, everything is blurred.
    material->SetTexture("_MaskTex", masked ? m_MaskTexture : nullptr);
    DownsampledBlur::Draw(source, destination);
}
void BlurWithMask::ToParam(const Parameters& parameters) {
    ReadParameters(parameters, blurIterations, blurSize, downsample);
}
void BlurWithMask::VisitFields(FieldVisitor& fields) {
    DownsampledBlur::VisitFields(fields);
    fields("m_MaskTexture", m_MaskTexture);
}

// The scene is visible where the mask is white. The rest is tinted with `moonlight`.
void DarkSceneWithMask::Draw(RenderTexture& source, RenderTexture* destination) {
    material->SetTexture("_MaskTex", maskTex);
    material->SetColour("_Moonlight", moonlight);
    Blit(source, destination);
}
void DarkSceneWithMask::ToParam(const Parameters& parameters) { ReadParameters(parameters, maskTex); }
void DarkSceneWithMask::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("maskTex", maskTex);
    fields("moonlight", moonlight);
}

void LensDistortionBlur::Draw(RenderTexture& source, RenderTexture* destination) {
    // The value of each preset, except Custom, is its number of samples.
    int samples = Quality == QualityPreset::Custom ? std::max(Samples, 1) : static_cast<int>(Quality);
    // The shader blurs by averaging samples whose distortion grows in equal steps up to the full value. If
    // Scale is below 1, it also enlarges the image.
    auto count = static_cast<float>(samples);
    material->SetVector("_Params", {count, Distortion / count, CubicDistortion / count, Scale});
    Blit(source, destination);
}
void LensDistortionBlur::ToParam(const Parameters& parameters) {
    ReadParameters(parameters, Quality, Samples, Distortion, CubicDistortion, Scale);
}
void LensDistortionBlur::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    int quality = static_cast<int>(Quality);  // stored as a number, not by name like other enumerations
    fields("Quality", quality);
    Quality = static_cast<QualityPreset>(quality);
    fields("Samples", Samples);
    fields("Distortion", Distortion);
    fields("CubicDistortion", CubicDistortion);
    fields("Scale", Scale);
}

}  // namespace QuarinGame
