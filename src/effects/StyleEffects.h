#pragma once
#include "effects/PostEffectBase.h"

namespace QuarinGame {

enum class GlitchingMode { Interferences, Tearing, Complete };
constexpr std::array<const char*, 3> NamesOf(GlitchingMode) {
    return {"interferences", "tearing", "complete"};
}

// Imitates a disturbed video signal.
class Glitch final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::Glitch;
    Glitch() : PostEffectBase(type, "Hidden/ColorFx/Glitch") {}
    bool RandomActivation = false;                      // false: always disturbed; true: at random times
    Platform::Vec2 RandomEvery{1, 2};                   // minimum and maximum pause, in seconds
    Platform::Vec2 RandomDuration{1, 2};                // minimum and maximum duration, in seconds
    GlitchingMode Mode = GlitchingMode::Interferences;  // thin lines, broad bands, or both

    struct InterferenceSettings {
        float Speed = 10, Density = 8, MaxDisplacement = 2;
        void VisitFields(Platform::FieldVisitor& fields);
    } SettingsInterferences;
    struct TearingSettings {
        float Speed = 1, Intensity = 0.25f, MaxDisplacement = 0.05f;
        bool AllowFlipping = false, YuvColorBleeding = true;
        float YuvOffset = 0.5f;
        void VisitFields(Platform::FieldVisitor& fields);
    } SettingsTearing;

    bool IsActive() const { return m_Activated; }
    void OnEnable() override;
    void Update() override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
    void DoInterferences(const Platform::Texture& source, Platform::RenderTexture* destination);
    void DoTearing(const Platform::Texture& source, Platform::RenderTexture* destination);

    bool m_Activated = true;            // whether the image is disturbed at the moment
    float m_timer = 0, m_timerEnd = 0;  // time in the present state, and its duration, in seconds
};

// Adds coloured fringes to edges by scaling each channel differently.
class ChromaticAberration final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::ChromaticAberration;
    ChromaticAberration() : PostEffectBase(type, "Hidden/ColorFx/Chromatic Aberration") {}
    float RedRefraction = 1, GreenRefraction = 1.005f, BlueRefraction = 1.01f;
    bool PreserveAlpha = false;

    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, RedRefraction, GreenRefraction, BlueRefraction, PreserveAlpha);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// Draws lines from the centre to the border.
class SpeedLineEffect final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::ScreenSpeedLine;
    SpeedLineEffect() : PostEffectBase(type, ShaderName) {}
    Platform::Ref<Platform::Texture> lineTex;
    Platform::Colour lineColor;
    float row = 1, col = 1;  // repetitions of the texture around the centre, and towards it
    float speed = 0;
    float cutOffR = 1;  // diameter of the area in the centre without lines

    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, lineTex, lineColor, row, col, speed, cutOffR);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    static constexpr const char *ShaderName = "Effects/Screen-SpeedLine", *ShaderPropertyLineTex = "_LineTex",
                                *ShaderPropertyLineColor = "_LineColor", *ShaderPropertyLineRow = "_Row",
                                *ShaderPropertyLineCol = "_Col", *ShaderPropertyLineSpeed = "_Speed",
                                *ShaderPropertyLineCutOff = "_CutOffR";
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// Draws flickering lines over objects of some layers, which an additional camera renders.
class SpiritPressure final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::SpiritPressure;
    SpiritPressure() : PostEffectBase(type, "Hidden/SpiritPressure") {}
    Platform::LayerMask layer{1u << 8};                  // layers of the objects
    Platform::Ref<Platform::Texture> lineTex;            // animation frames in rows and columns
    int rowCount = 4, columCount = 4;                    // of lineTex
    float speed = 20;                                    // frames per second
    Platform::Vec4 shakeFactor{0.01f, 20, 0.0125f, 20};  // amplitude and speed, horizontal and vertical

    // Creates the additional camera as a child of PostEffectBehaviour::LastEnabledCamera().
    void CameraSettings();
    void OnDispose() override;
    void ToParam(const Parameters& parameters) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;

    Platform::Ref<Platform::RenderTexture> target;  // what the additional camera draws into
    Platform::Weak<Platform::Camera> cam;           // the additional camera
};

enum class ColorMode { Classic, Desaturate, Colored };
constexpr std::array<const char*, 3> NamesOf(ColorMode) { return {"classic", "desaturate", "colored"}; }

// Makes the image black, grey or coloured towards the border, depending on the mode.
class FastVignette final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::FastVignette;
    FastVignette() : PostEffectBase(type, "Hidden/postFX/FastVignette") {}
    ColorMode Mode = ColorMode::Classic;
    Platform::Colour Color{1, 0, 0, 1};
    Platform::Vec2 Center{0.5f};
    float Sharpness = 10, Darkness = 30;

    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, Mode, Color, Center, Sharpness, Darkness);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

}  // namespace QuarinGame
