#pragma once
#include <variant>
#include <vector>

#include "platform/FieldVisitor.h"
#include "platform/render/Camera.h"
#include "platform/render/Device.h"
#include "platform/render/Material.h"
#include "platform/render/Renderer.h"

namespace QuarinGame {

// The full-screen effects, in the order in which they are applied to the image.
enum class EffectType {
    Bloom,
    ScreenGlow,
    FrameFadeout,
    OutlineEffect,
    Blend2Camera_Color,
    Blend2Camera_ColorDodge,
    Blend2Camera_Saturation,
    Colors_Adjust_ColorRGB,
    FX_EarthQuake,
    TV_WideScreenCircle,
    TV_WideScreenHorizontal,
    TV_WideScreenVertical,
    LensDistortionBlur,
    ChromaticAberration,
    BrightnessSaturationAndContrast,
    FastVignette,
    ScreenSpeedLine,
    ScreenFlip,
    ColorGrading,
    BlurOptimized,
    EdgeDetection,
    SpiritPressure,
    BlurWithMask,
    DarkSceneWithMask,
    Glitch,
    Count
};

// Base of full-screen effects. The PostEffectBehaviour of a camera owns one instance of each effect. To use
// an effect, set its fields, then IsApply. It becomes visible in the next frame, or, at its first use, one
// frame later.
class PostEffectBase : public Platform::Object {
public:
    const EffectType effectType;
    bool IsApply = false;  // whether the effect is applied to the image

    bool IsInitialized() const { return m_isInitialized; }
    virtual void OnEnable();  // called only once, before the effect is first drawn
    virtual void Update() {}  // called each frame, also if IsApply is false
    // Draws the source with this effect to the destination (null: the screen). Copies the source unchanged
    // while the shader is missing.
    void PreProcess(Platform::RenderTexture& source, Platform::RenderTexture* destination);
    // Whether the effect would draw the same result as in the last frame if its source is the same.
    virtual bool IsStill() const { return false; }
    // Called when the camera's effects are disabled. Frees textures and materials. The next PreProcess()
    // creates `material` again.
    virtual void OnDispose();
    virtual void Refresh() {}  // call it after changing fields that the effect doesn't read in each frame

    // The value for one field of an effect. An empty one (std::monostate) leaves the field unchanged.
    using Parameter =
        std::variant<std::monostate, bool, int, float, Platform::Vec2, Platform::Vec4, Platform::Colour,
                     Platform::LayerMask, Platform::Ref<Platform::Texture>, Platform::Weak<Platform::Camera>,
                     std::vector<Platform::Weak<Platform::SceneObject>>,
                     std::vector<Platform::Weak<Platform::Renderer>>>;
    using Parameters = std::vector<Parameter>;
    // Sets the fields of the effect, in an order that each class defines. Fields without a parameter stay
    // unchanged; a parameter of the wrong type throws std::bad_variant_access.
    virtual void ToParam(const Parameters&) {}

    virtual void VisitFields(Platform::FieldVisitor& fields) { fields("IsApply", IsApply); }

protected:
    PostEffectBase(EffectType type, const char* shaderName) : effectType(type), m_shaderName(shaderName) {}

    // PreProcess() calls it only if the material exists. Source and destination differ.
    virtual void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) = 0;
    // Draws a texture into another one, or to the screen if `to` is null, with one pass of the effect's
    // shader, or with all passes if `pass` is -1.
    void Blit(const Platform::Texture& from, Platform::RenderTexture* to, int pass = -1) const;
    void CreateMaterial();  // The material stays null if the shader is missing.
    static Platform::Ref<Platform::Material> CreateMaterialFor(const char* shaderName);
    // Used by PreProcess(): creates the material if necessary. If that fails, copies the source and returns
    // true.
    bool EarlyOutIfNotSupported(Platform::RenderTexture& source, Platform::RenderTexture* destination);
    static float LoopedTime();  // in seconds; restarts at 1000, since large floats are imprecise

    // Copies the parameters to these variables, in this order. A variable of type std::monostate skips its
    // parameter.
    template <class... T>
    static void ReadParameters(const Parameters& from, T&... to) {
        size_t i = 0;
        (ReadParameter(i < from.size() ? from[i++] : Parameter(), to), ...);
    }

    Platform::Ref<Platform::Material> material;  // null until the shader is available

private:
    template <class T>
    static void ReadParameter(const Parameter& from, T& to) {
        if (std::holds_alternative<std::monostate>(from) || std::is_same_v<T, std::monostate>) return;
        if constexpr (std::is_enum_v<T>)
            to = static_cast<T>(std::get<int>(from));
        else
            to = std::get<T>(from);
    }

    const char* m_shaderName;
    bool m_isInitialized = false;  // OnEnable() has been called
};

}  // namespace QuarinGame
