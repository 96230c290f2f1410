#pragma once
#include "effects/PostEffectBase.h"

namespace QuarinGame {

enum class GlitchingMode { Interferences, Tearing, Complete };  // thin lines, broad bands, or both
// Names in scene files.
constexpr std::array<const char*, 3> NamesOf(GlitchingMode) {
    return {"interferences", "tearing", "complete"};
}

// Imitates a disturbed video signal.
class Glitch final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::Glitch;
    Glitch() : PostEffectBase(type, "Hidden/ColorFx/Glitch") {}
    bool RandomActivation = false;        // false: always disturbed; true: at random times
    Platform::Vec2 RandomEvery{1, 2};     // shortest and longest pause between disturbances, in seconds
    Platform::Vec2 RandomDuration{1, 2};  // shortest and longest disturbance, in seconds
    GlitchingMode Mode = GlitchingMode::Interferences;

    // Shifts random thin lines of the image sideways.
    struct InterferenceSettings {
        float Speed = 10;           // changes per second
        float Density = 8;          // percentage of the lines that are shifted
        float MaxDisplacement = 2;  // in percent of the image's width
        void VisitFields(Platform::FieldVisitor& fields);
    } SettingsInterferences;
    // Shifts random broad bands of the image sideways.
    struct TearingSettings {
        float Speed = 1;                // 1: eight changes per second
        float Intensity = 0.25f;        // share of the bands that are shifted, 0 to 1
        float MaxDisplacement = 0.05f;  // relative to the image's width
        bool AllowFlipping = false;     // also turns some bands upside down
        bool YuvColorBleeding = true;   // shifts the colours further than the brightness
        float YuvOffset = 0.5f;         // by how much further, relative to the displacement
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
    // Above 1, the image of this channel shrinks towards the centre.
    float RedRefraction = 1, GreenRefraction = 1.005f, BlueRefraction = 1.01f;
    bool PreserveAlpha = false;  // false: makes the image opaque

    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, RedRefraction, GreenRefraction, BlueRefraction, PreserveAlpha);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// Draws lines from the centre to the border, as comics do to show speed.
class SpeedLineEffect final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::ScreenSpeedLine;
    SpeedLineEffect() : PostEffectBase(type, ShaderName) {}
    Platform::Ref<Platform::Texture> lineTex;
    Platform::Colour lineColor;
    float row = 1;      // repetitions of the texture around the centre
    float col = 1;      // repetitions of the texture from the centre to the border
    float speed = 0;    // of the lines, outwards, in repetitions of the texture per second
    float cutOffR = 1;  // radius within which the lines fade out towards the centre; 1 reaches the border

    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, lineTex, lineColor, row, col, speed, cutOffR);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    // The shader and its properties.
    static constexpr const char *ShaderName = "Effects/Screen-SpeedLine", *ShaderPropertyLineTex = "_LineTex",
                                *ShaderPropertyLineColor = "_LineColor", *ShaderPropertyLineRow = "_Row",
                                *ShaderPropertyLineCol = "_Col", *ShaderPropertyLineSpeed = "_Speed",
                                *ShaderPropertyLineCutOff = "_CutOffR";
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

// Draws flickering lines over the objects of some layers. An additional camera renders these objects. No
// lines are visible until CameraSettings() has created it.
class SpiritPressure final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::SpiritPressure;
    SpiritPressure() : PostEffectBase(type, "Hidden/SpiritPressure") {}
    Platform::LayerMask layer{1u << 8};                  // layers of the objects
    Platform::Ref<Platform::Texture> lineTex;            // the lines: animation frames in rows and columns
    int rowCount = 4, columCount = 4;                    // of lineTex
    float speed = 20;                                    // frames per second
    Platform::Vec4 shakeFactor{0.01f, 20, 0.0125f, 20};  // horizontal amplitude and speed, then vertical

    // Creates the additional camera as a child of the main one, PostEffectBehaviour::LastEnabledCamera().
    // Must be called again each time the main camera's PostEffectBehaviour has been enabled.
    void CameraSettings();
    void OnDispose() override;
    void ToParam(const Parameters& parameters) override;
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;

    Platform::Ref<Platform::RenderTexture> target;  // what the additional camera draws into
    Platform::Weak<Platform::Camera> cam;           // the additional camera
};

// Modes of FastVignette: the border becomes black, grey, or gets a chosen colour.
enum class ColorMode { Classic, Desaturate, Colored };
// Names in scene files.
constexpr std::array<const char*, 3> NamesOf(ColorMode) { return {"classic", "desaturate", "colored"}; }

// Changes the colours of the image towards its border.
class FastVignette final : public PostEffectBase {
public:
    static constexpr EffectType type = EffectType::FastVignette;
    FastVignette() : PostEffectBase(type, "Hidden/postFX/FastVignette") {}
    ColorMode Mode = ColorMode::Classic;
    Platform::Colour Color{1, 0, 0, 1};  // of the border; used only in mode Colored
    Platform::Vec2 Center{0.5f};         // relative to the size of the image
    float Sharpness = 10;                // of the transition, 0 to 100
    float Darkness = 30;                 // strength of the effect; the maximum is 50

    void ToParam(const Parameters& parameters) override {
        ReadParameters(parameters, Mode, Color, Center, Sharpness, Darkness);
    }
    void VisitFields(Platform::FieldVisitor& fields) override;

private:
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
};

}  // namespace QuarinGame
