#pragma once
#include <variant>
#include <vector>

#include "platform/FieldVisitor.h"
#include "platform/render/Camera.h"
#include "platform/render/Device.h"
#include "platform/render/Material.h"
#include "platform/render/Renderer.h"

namespace QuarinGame {

// In the order in which they are drawn.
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

// One full-screen effect of a camera. Whoever wants it writes its fields and sets IsApply; it shows from the
// next frame on, and from the one after that when it is the first time.
class PostEffectBase : public Platform::Object {
public:
    const EffectType et;
    bool IsApply = false;

    bool IsInitialized() const { return m_isInitialized; }
    virtual void OnEnable();  // before it is first drawn
    virtual void Update() {}  // each frame, also while it is off
    // Draws what is in the one, with the effect, into the other; none: the window. An effect copies until its
    // shader is there.
    void PreProcess(Platform::RenderTexture& source, Platform::RenderTexture* destination);
    // Whether it would make the same as last time out of the same picture.
    virtual bool IsStill() const { return false; }
    virtual void OnDispose();  // with its camera; it can be enabled again
    virtual void Refresh() {}  // after a change to what was worked out once

    // Sets the parameters in their order; an empty one leaves its parameter as it is.
    using Parameter =
        std::variant<std::monostate, bool, int, float, Platform::Vec2, Platform::Vec4, Platform::Colour,
                     Platform::LayerMask, Platform::Ref<Platform::Texture>, Platform::Weak<Platform::Camera>,
                     std::vector<Platform::Weak<Platform::SceneObject>>,
                     std::vector<Platform::Weak<Platform::Renderer>>>;
    using Parameters = std::vector<Parameter>;
    virtual void ToParam(const Parameters&) {}

    virtual void VisitFields(Platform::FieldVisitor& fields) { fields("IsApply", IsApply); }

protected:
    PostEffectBase(EffectType type, const char* shaderName) : et(type), m_shaderName(shaderName) {}

    // Between two different textures; the material is there.
    virtual void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) = 0;
    void Blit(const Platform::Texture& from, Platform::RenderTexture* to, int pass = -1) const;
    void CreateMaterial();  // unless it is there; none without a shader
    static Platform::Ref<Platform::Material> MaterialOf(const char* shaderName);
    // Only copies while there is no material, and says so.
    bool EarlyOutIfNotSupported(Platform::RenderTexture& source, Platform::RenderTexture* destination);
    static float LoopedTime();  // seconds, exact also after days

    template <class... T>
    static void Take(const Parameters& from, T&... to) {
        size_t i = 0;
        (TakeOne(i < from.size() ? from[i++] : Parameter(), to), ...);
    }

    Platform::Ref<Platform::Material> material;

private:
    template <class T>
    static void TakeOne(const Parameter& from, T& to) {
        if (std::holds_alternative<std::monostate>(from) || std::is_same_v<T, std::monostate>) return;
        if constexpr (std::is_enum_v<T>)
            to = static_cast<T>(std::get<int>(from));
        else
            to = std::get<T>(from);
    }

    const char* m_shaderName;
    bool m_isInitialized = false;
};

}  // namespace QuarinGame
