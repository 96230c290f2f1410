#include "effects/ColourEffects.h"

#include "effects/RenderTexturePool.h"

namespace QuarinGame {

using namespace Platform;

// LutTexture maps each colour to a new one. blendAmount ranges from 0 (old colours) to 1 (new colours).
void ColorGrading::Draw(RenderTexture& source, RenderTexture* destination) {
    if (!LutTexture) return Device::Get().Blit(source, destination);  // copies the image unchanged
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

// CameraFilter::Draw() gets these fields from Values(), in the header, and passes them to the shader.
void CameraFilter_Colors_Adjust_ColorRGB::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("Red", Red);
    fields("Green", Green);
    fields("Blue", Blue);
    fields("Brightness", Brightness);
}

// Mixes the images of two cameras. The shader decides how: it can, for example, give the first image the hues
// of the second. BlendFX (0 to 1) is the strength of this change. SwitchCameraToCamera2 (0 to 1) then fades
// to the second image alone.
void CameraBlend::Draw(RenderTexture& source, RenderTexture* destination) {
    if (Camera2) material->SetTexture("_MainTex2", Camera2->target);
    CameraFilter::Draw(source, destination);
}
// Gives the second camera a texture to draw into. It keeps the texture, so that two of these effects can use
// different cameras. This can't wait for Draw(): if the second camera covers the screen, the first one isn't
// drawn.
void CameraBlend::Update() {
    if (IsApply && Camera2 && !Camera2->target)
        Camera2->target = RenderTexturePool::GetFullScreen(/*withDepth=*/true);
}
void CameraBlend::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("Camera2", Camera2);
    fields("SwitchCameraToCamera2", SwitchCameraToCamera2);
    fields("BlendFX", BlendFX);
}

}  // namespace QuarinGame
