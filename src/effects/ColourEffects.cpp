#include "effects/ColourEffects.h"

#include "effects/RenderTexturePool.h"

namespace QuarinGame {

using namespace Platform;

void ColorGrading::Draw(RenderTexture& source, RenderTexture* destination) {
    if (!LutTexture) return Device::Get().Blit(source, destination);  // copies the image unchanged
    material->SetFloat("_LerpAmount", blendAmount);
    material->SetTexture("_LerpRgbTex", LutTexture);  // With an amount of 1, only its colours are shown.
    Blit(source, destination);
}
void ColorGrading::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("blendAmount", blendAmount);
    fields("LutTexture", LutTexture);
}

void BrightnessSaturationAndContrast::Draw(RenderTexture& source, RenderTexture* destination) {
    material->SetFloat("_Brightness", brightness);
    material->SetFloat("_Saturation", saturation);
    material->SetFloat("_Contrast", contrast);
    Blit(source, destination);
}
void BrightnessSaturationAndContrast::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("brightness", brightness);
    fields("saturation", saturation);
    fields("contrast", contrast);
}

// CameraFilter::Draw() passes the fields to the shader, which it gets from Values() in the header.
void CameraFilter_Colors_Adjust_ColorRGB::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("Red", Red);
    fields("Green", Green);
    fields("Blue", Blue);
    fields("Brightness", Brightness);
}

// Mixes the image of a second camera into that of the first. BlendFX (0 to 1) is how much the second image
// changes the colours of the first one, SwitchCameraToCamera2 (0 to 1) how much it replaces the first one.
void CameraBlend::Draw(RenderTexture& source, RenderTexture* destination) {
    // Each frame must get the same texture: the second camera draws into it between two calls. It is then in
    // the pool, but no other effect takes it, since only this function asks for a depth buffer.
    auto secondImage = RenderTexturePool::GetFullScreen(/*withDepth=*/true);
    if (Camera2) {
        Camera2->target = secondImage;
        material->SetTexture("_MainTex2", secondImage);
    }
    CameraFilter::Draw(source, destination);
    RenderTexturePool::Release(secondImage);
}
void CameraBlend::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("Camera2", Camera2);
    fields("SwitchCameraToCamera2", SwitchCameraToCamera2);
    fields("BlendFX", BlendFX);
}

}  // namespace QuarinGame
