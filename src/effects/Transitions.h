#pragma once
#include "effects/CameraFilter.h"

namespace QuarinGame {

enum class FadeOutEaseType { Linear, easeInCubic, easeOutCubic, easeInExpo, easeOutExpo };
// Names in scene files.
constexpr std::array<const char*, 5> NamesOf(FadeOutEaseType) {
    return {"linear", "easeInCubic", "easeOutCubic", "easeInExpo", "easeOutExpo"};
}

// Captures the current image and fades it out over the live image, then disables itself. Meanwhile, the
// progress of the fade grows to 1: at 0 only the captured image is visible, at 1 only the live image.
class FrameFadeout final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::FrameFadeout;
    FrameFadeout() : PostEffectBase(type, "Hidden/FrameFadeout") {}
    float FadeoutDuration = 5;  // in seconds
    float StartFadeFactor = 0;  // progress at the start of a linear fade
    FadeOutEaseType FadeOutType = FadeOutEaseType::Linear;

    void Update() override;
    void OnDispose() override;
    // Sets these fields from a list of values. VisitFields() loads them from scene files instead.
    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, FadeoutDuration, StartFadeFactor, FadeOutType);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

    // Returns the progress at the time currentValue. In a linear fade, it grows from oMin at the time iMin to
    // oMax at the time iMax. Eased fades apply their curve to this linear progress and return
    // oMin + (oMax - oMin) * curve(linear progress). So if oMin is above 0, they start above oMin.
    static float CalculateFadeOutFactor(float currentValue, float iMin, float iMax, float oMin, float oMax,
                                        FadeOutEaseType easeType);

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
    void ReleaseCapturedImage();

    Platform::Ref<Platform::RenderTexture> m_capturedImage;  // null until an image has been captured
    float m_fadeElapsed = 0;                                 // in seconds
    float m_currentFadeFactor = 1;                           // opacity of m_capturedImage: 1 - progress
};

// Mirrors the image horizontally.
class ScreenFlip final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::ScreenFlip;
    ScreenFlip() : PostEffectBase(type, "PostEffect/ScreenFlip") {}

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override {
        Blit(source, destination);
    }
};

// Covers the image with black, except for an area in the centre. The derived classes define its shape.
class WideScreen : public CameraFilter {
public:
    // Size of the visible area: the radius of the circle, relative to the height of the screen, or the
    // visible share of the height (horizontal bars) or width (vertical bars).
    float Size = 0.55f;
    float Smooth = 0.01f;              // softness of the border, in the unit of Size
    float StretchX = 1, StretchY = 1;  // Despite the names, larger values shrink the visible area.

    void ToParam(const Parameters& parameters) override { ReadParameters(parameters, Size, Smooth); }
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    using CameraFilter::CameraFilter;

private:
    // The shader gets these values as _Value, _Value2, _Value3 and _Value4.
    Platform::Vec4 Values() const override { return {Size, Smooth, StretchX, StretchY}; }
};

// Shows the image only within a circle.
struct CameraFilter_TV_WideScreenCircle final : WideScreen {
    static constexpr EffectType type = EffectType::TV_WideScreenCircle;
    CameraFilter_TV_WideScreenCircle() : WideScreen(type, "CameraFilter/TV_WideScreenCircle") {}
};
// Draws horizontal black bars at the top and the bottom.
struct CameraFilter_TV_WideScreenHorizontal final : WideScreen {
    static constexpr EffectType type = EffectType::TV_WideScreenHorizontal;
    CameraFilter_TV_WideScreenHorizontal() : WideScreen(type, "CameraFilter/TV_WideScreenHorizontal") {}
};
// Draws vertical black bars at the left and the right.
struct CameraFilter_TV_WideScreenVertical final : WideScreen {
    static constexpr EffectType type = EffectType::TV_WideScreenVertical;
    CameraFilter_TV_WideScreenVertical() : WideScreen(type, "CameraFilter/TV_WideScreenVertical") {}
};

// Shakes the image.
class CameraFilter_FX_EarthQuake final : public CameraFilter {
public:
    static constexpr EffectType type = EffectType::FX_EarthQuake;
    CameraFilter_FX_EarthQuake() : CameraFilter(type, "CameraFilter/FX_EarthQuake") {}
    float Speed = 15;              // random positions per second
    float X = 0.008f, Y = 0.008f;  // horizontal and vertical amplitude, relative to the screen
    float Value4 = 1;              // factor for both amplitudes

    void ToParam(const Parameters& parameters) override { ReadParameters(parameters, Speed, X, Y); }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    Platform::Vec4 Values() const override { return {Speed, X, Y, Value4}; }
};

}  // namespace QuarinGame
