#include "effects/PostEffectBehaviour.h"

#include <algorithm>

#include "effects/BlurEffects.h"
#include "effects/ColourEffects.h"
#include "effects/LightEffects.h"
#include "effects/RenderTexturePool.h"
#include "effects/StyleEffects.h"
#include "effects/Transitions.h"
#include "platform/SceneObject.h"

namespace QuarinGame {

using namespace Platform;

namespace {

namespace PostEffectSettings {

struct EffectClass {
    EffectType type;
    const char* name;  // in scene files
    Ref<PostEffectBase> (*create)();
};
template <class T>
constexpr EffectClass Describe(const char* name) {
    return {T::type, name, []() -> Ref<PostEffectBase> { return Make<T>(); }};
}
constexpr EffectClass effectClasses[] = {
    Describe<XBloom>("bloom"),
    Describe<ScreenGlow>("screenGlow"),
    Describe<FrameFadeout>("frameFadeout"),
    Describe<OutlineEffect>("outlineEffect"),
    Describe<CameraFilter_Blend2Camera_Color>("Blend2Camera_Color"),
    Describe<CameraFilter_Blend2Camera_ColorDodge>("Blend2Camera_ColorDodge"),
    Describe<CameraFilter_Blend2Camera_Saturation>("Blend2Camera_Saturation"),
    Describe<CameraFilter_Colors_Adjust_ColorRGB>("Colors_Adjust_ColorRGB"),
    Describe<CameraFilter_FX_EarthQuake>("FX_EarthQuake"),
    Describe<CameraFilter_TV_WideScreenCircle>("TV_WideScreenCircle"),
    Describe<CameraFilter_TV_WideScreenHorizontal>("TV_WideScreenHorizontal"),
    Describe<CameraFilter_TV_WideScreenVertical>("TV_WideScreenVertical"),
    Describe<LensDistortionBlur>("lensDistortionBlur"),
    Describe<ChromaticAberration>("chromaticAberration"),
    Describe<BrightnessSaturationAndContrast>("brightnessSaturationAndContrast"),
    Describe<FastVignette>("fastVignette"),
    Describe<SpeedLineEffect>("speedLine"),
    Describe<ScreenFlip>("screenFlip"),
    Describe<ColorGrading>("colorGrading"),
    Describe<BlurOptimized>("blurOptimized"),
    Describe<EdgeDetection>("edgeDetection"),
    Describe<SpiritPressure>("spiritPressure"),
    Describe<BlurWithMask>("blurWithMask"),
    Describe<DarkSceneWithMask>("darkSceneWithMask"),
    Describe<Glitch>("m_glith"),  // spelled like this in scene files
};
constexpr bool IsInTypeOrder() {
    for (size_t i = 0; i < std::size(effectClasses); ++i)
        if (effectClasses[i].type != static_cast<EffectType>(i)) return false;
    return std::size(effectClasses) == static_cast<size_t>(EffectType::Count);
}
static_assert(IsInTypeOrder(), "effectClasses must list all effects in the order of EffectType");

// Creates one instance of each effect.
PostEffectBehaviour::Effects Initialization() {
    PostEffectBehaviour::Effects effects;
    for (auto& effectClass : effectClasses) effects.push_back(effectClass.create());
    return effects;
}

}  // namespace PostEffectSettings

Weak<Camera> lastEnabledCamera;
const RenderTexture* cameraImage = nullptr;  // the image without effects; null except within OnImage()

}  // namespace

Weak<Camera> PostEffectBehaviour::LastEnabledCamera() { return lastEnabledCamera; }
const RenderTexture* PostEffectBehaviour::CameraImage() { return cameraImage; }

PostEffectBehaviour::PostEffectBehaviour() : m_effects(PostEffectSettings::Initialization()) {}
void PostEffectBehaviour::VisitFields(FieldVisitor& fields) {
    for (size_t i = 0; i < m_effects.size(); ++i)
        fields(PostEffectSettings::effectClasses[i].name, *m_effects[i]);
}
REGISTER_COMPONENT(PostEffectBehaviour)

Weak<PostEffectBase> PostEffectBehaviour::Find(std::string_view name) const {
    for (size_t i = 0; i < m_effects.size(); ++i)
        if (PostEffectSettings::effectClasses[i].name == name) return m_effects[i];
    return {};
}

void PostEffectBehaviour::OnEnable() { lastEnabledCamera = Get<Camera>(); }
void PostEffectBehaviour::OnDisable() {
    for (auto& effect : m_effects) effect->OnDispose();
    RenderTexturePool::ReleaseAll();
}
void PostEffectBehaviour::Update() {
    for (auto& effect : m_effects) effect->Update();
}

// Whether the camera must draw into a texture and pass it to OnImage(), rather than draw to the screen.
bool PostEffectBehaviour::NeedsImage() const {
    return std::any_of(m_effects.begin(), m_effects.end(), [](auto& effect) { return effect->IsApply; });
}

// Whether the same effects are enabled as in the last frame, and each would draw the same again. If the scene
// hasn't changed either, the camera reuses its last image.
bool PostEffectBehaviour::IsStill() const {
    return std::all_of(m_effects.begin(), m_effects.end(), [this](auto& effect) {
        bool wasDrawn =
            std::find(m_drawnEffects.begin(), m_drawnEffects.end(), effect.Get()) != m_drawnEffects.end();
        return wasDrawn ? effect->IsApply && effect->IsStill() : !effect->IsApply;
    });
}

void PostEffectBehaviour::OnImage(RenderTexture& image, RenderTexture* target) {
    cameraImage = &image;
    m_drawnEffects.clear();
    for (auto& effect : m_effects) {
        if (!effect->IsApply) continue;
        if (effect->IsInitialized())
            m_drawnEffects.push_back(effect.Get());
        else
            effect->OnEnable();  // It is drawn from the next frame on.
    }
    // Each effect reads the result of the previous one and draws into a texture, the last one into the
    // target.
    Ref<RenderTexture> source = &image;
    for (auto* effect : m_drawnEffects) {
        auto result = effect == m_drawnEffects.back() ? nullptr : RenderTexturePool::GetFullScreen();
        effect->PreProcess(*source, result ? result.Get() : target);
        if (source != &image) RenderTexturePool::Release(source);
        source = result;
    }
    if (m_drawnEffects.empty()) Device::Get().Blit(image, target);  // No effect is ready yet.
    cameraImage = nullptr;
}

}  // namespace QuarinGame
