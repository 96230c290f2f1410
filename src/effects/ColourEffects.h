#pragma once
#include "effects/CameraFilter.h"

namespace QuarinGame {

// Replaces colours by means of a lookup texture. It consists of 32 squares side by side, one for each level
// of blue. Within a square, red increases to the right and green upwards.
class ColorGrading final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::ColorGrading;
    ColorGrading() : PostEffectBase(type, "Hidden/ColorGrading") {}
    float blendAmount = 0;                        // 0: original colours, 1: those of the lookup texture
    Platform::Ref<Platform::Texture> LutTexture;  // 1024 x 32 pixels; null: no change

    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, blendAmount, LutTexture);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

class BrightnessSaturationAndContrast final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::BrightnessSaturationAndContrast;
    BrightnessSaturationAndContrast() : PostEffectBase(type, "Hidden/BrightnessSaturationAndContrast") {}
    float brightness = 1, saturation = 1, contrast = 1;  // factors; 1 changes nothing

    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, brightness, saturation, contrast);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// Adds Red, Green and Blue to the channels of the image, and Brightness to all three.
class CameraFilter_Colors_Adjust_ColorRGB final : public CameraFilter {
public:
    static constexpr EffectType type = EffectType::Colors_Adjust_ColorRGB;
    CameraFilter_Colors_Adjust_ColorRGB() : CameraFilter(type, "CameraFilter/Colors_Adjust_ColorRGB") {}
    float Red = 0, Green = 0, Blue = 0, Brightness = 0;

    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, Red, Green, Blue, Brightness);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    // The shader gets these values as _Value, _Value2, _Value3 and _Value4.
    Platform::Vec4 Values() const override { return {Red, Green, Blue, Brightness}; }
};

// Blends the image of a second camera into that of the camera with this effect. The second camera then draws
// into a texture instead of the screen, even after the effect has ended, until that camera's `target` is
// reset.
class CameraBlend : public CameraFilter {
public:
    Platform::Weak<Platform::Camera> Camera2;
    float SwitchCameraToCamera2 = 0;  // 0 to 1; 1 shows only the second camera
    float BlendFX = 0.5f;             // 0 to 1: how much the second image changes the colours of the first

    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, Camera2, SwitchCameraToCamera2, BlendFX);
    }
    void Update() override;
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    using CameraFilter::CameraFilter;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
    Platform::Vec4 Values() const override { return {BlendFX, SwitchCameraToCamera2, 0, 0}; }
};

// The following effects differ only in how their shaders combine the colours of both images.
struct CameraFilter_Blend2Camera_Color final : CameraBlend {
    static constexpr EffectType type = EffectType::Blend2Camera_Color;
    CameraFilter_Blend2Camera_Color() : CameraBlend(type, "CameraFilter/Blend2Camera_Color") {}
};
struct CameraFilter_Blend2Camera_ColorDodge final : CameraBlend {
    static constexpr EffectType type = EffectType::Blend2Camera_ColorDodge;
    CameraFilter_Blend2Camera_ColorDodge() : CameraBlend(type, "CameraFilter/Blend2Camera_ColorDodge") {}
};
struct CameraFilter_Blend2Camera_Saturation final : CameraBlend {
    static constexpr EffectType type = EffectType::Blend2Camera_Saturation;
    CameraFilter_Blend2Camera_Saturation() : CameraBlend(type, "CameraFilter/Blend2Camera_Saturation") {}
};

}  // namespace QuarinGame
