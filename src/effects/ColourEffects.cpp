#include "effects/ColourEffects.h"

#include "effects/RenderTexturePool.h"

namespace QuarinGame {

using namespace Platform;

void ColorGrading::Draw(RenderTexture& source, RenderTexture* destination) {
    if (!LutTexture) return Device::Get().Blit(source, destination);
    material->SetFloat("_LerpAmount", blendAmount);
    material->SetTexture("_LerpRgbTex", LutTexture);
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

void CameraFilter_Colors_Adjust_ColorRGB::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("Red", Red);
    fields("Green", Green);
    fields("Blue", Blue);
    fields("Brightness", Brightness);
}

void CameraBlend::Draw(RenderTexture& source, RenderTexture* destination) {
    // The second camera draws into this texture before the next call of this function, which then shows it.
    // The texture is in the pool meanwhile, but no other effect takes it from there, since only this function
    // asks for a depth buffer. So each call gets the same texture.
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
