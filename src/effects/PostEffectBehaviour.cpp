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

struct Setting {
    EffectType type;
    const char* name;  // in scene files
    Ref<PostEffectBase> (*make)();
};
template <class T>
constexpr Setting Of(const char* name) {
    return {T::type, name, []() -> Ref<PostEffectBase> { return Make<T>(); }};
}
constexpr Setting all[] = {
    Of<XBloom>("bloom"),
    Of<ScreenGlow>("screenGlow"),
    Of<FrameFadeout>("frameFadeout"),
    Of<OutlineEffect>("outlineEffect"),
    Of<CameraFilter_Blend2Camera_Color>("Blend2Camera_Color"),
    Of<CameraFilter_Blend2Camera_ColorDodge>("Blend2Camera_ColorDodge"),
    Of<CameraFilter_Blend2Camera_Saturation>("Blend2Camera_Saturation"),
    Of<CameraFilter_Colors_Adjust_ColorRGB>("Colors_Adjust_ColorRGB"),
    Of<CameraFilter_FX_EarthQuake>("FX_EarthQuake"),
    Of<CameraFilter_TV_WideScreenCircle>("TV_WideScreenCircle"),
    Of<CameraFilter_TV_WideScreenHorizontal>("TV_WideScreenHorizontal"),
    Of<CameraFilter_TV_WideScreenVertical>("TV_WideScreenVertical"),
    Of<LensDistortionBlur>("lensDistortionBlur"),
    Of<ChromaticAberration>("chromaticAberration"),
    Of<BrightnessSaturationAndContrast>("brightnessSaturationAndContrast"),
    Of<FastVignette>("fastVignette"),
    Of<SpeedLineEffect>("speedLine"),
    Of<ScreenFlip>("screenFlip"),
    Of<ColorGrading>("colorGrading"),
    Of<BlurOptimized>("blurOptimized"),
    Of<EdgeDetection>("edgeDetection"),
    Of<SpiritPressure>("spiritPressure"),
    Of<BlurWithMask>("blurWithMask"),
    Of<DarkSceneWithMask>("darkSceneWithMask"),
    Of<Glitch>("m_glith"),  // spelled like this in scene files
};
constexpr bool IsInTypeOrder() {
    for (size_t i = 0; i < std::size(all); ++i)
        if (all[i].type != static_cast<EffectType>(i)) return false;
    return std::size(all) == static_cast<size_t>(EffectType::Count);
}
static_assert(IsInTypeOrder(), "the order must be that of EffectType");

PostEffectBehaviour::Effects Initialization() {
    PostEffectBehaviour::Effects effects;
    for (auto& setting : all) effects.push_back(setting.make());
    return effects;
}

}  // namespace PostEffectSettings

Weak<Camera> lastEnabledCamera;
const RenderTexture* cameraImage = nullptr;  // the image without effects; null except within OnImage()

}  // namespace

Weak<Camera> PostEffectBehaviour::LastEnabledCamera() { return lastEnabledCamera; }
const RenderTexture* PostEffectBehaviour::CameraImage() { return cameraImage; }

PostEffectBehaviour::PostEffectBehaviour() : peblist(PostEffectSettings::Initialization()) {}
void PostEffectBehaviour::VisitFields(FieldVisitor& fields) {
    for (size_t i = 0; i < peblist.size(); ++i) fields(PostEffectSettings::all[i].name, *peblist[i]);
}
REGISTER_COMPONENT(PostEffectBehaviour)

Weak<PostEffectBase> PostEffectBehaviour::Find(std::string_view name) const {
    for (size_t i = 0; i < peblist.size(); ++i)
        if (PostEffectSettings::all[i].name == name) return peblist[i];
    return {};
}

void PostEffectBehaviour::OnEnable() { lastEnabledCamera = Get<Camera>(); }
void PostEffectBehaviour::OnDisable() {
    for (auto& effect : peblist) effect->OnDispose();
    RenderTexturePool::ReleaseAll();
}
void PostEffectBehaviour::Update() {
    for (auto& effect : peblist) effect->Update();
}

// Whether the camera must draw into a texture and pass it to OnImage(), rather than draw to the screen.
bool PostEffectBehaviour::NeedsImage() const {
    return std::any_of(peblist.begin(), peblist.end(), [](auto& effect) { return effect->IsApply; });
}

// Whether the effects would give the same result as in the last frame if the scene hasn't changed.
bool PostEffectBehaviour::IsStill() const {
    return std::all_of(peblist.begin(), peblist.end(), [this](auto& effect) {
        bool wasApplied = std::find(m_active.begin(), m_active.end(), effect.Get()) != m_active.end();
        return effect->IsApply == wasApplied && (!wasApplied || effect->IsStill());
    });
}

void PostEffectBehaviour::OnImage(RenderTexture& image, RenderTexture* target) {
    cameraImage = &image;
    m_active.clear();
    for (auto& effect : peblist) {
        if (!effect->IsApply) continue;
        if (effect->IsInitialized())
            m_active.push_back(effect.Get());
        else
            effect->OnEnable();  // It is drawn from the next frame on.
    }
    // Each effect draws the result of the one before into another texture, the last effect into the target.
    Ref<RenderTexture> source = &image;
    for (auto* effect : m_active) {
        auto result = effect == m_active.back() ? nullptr : RenderTexturePool::GetFullScreen();
        effect->PreProcess(*source, result ? result.Get() : target);
        if (source != &image) RenderTexturePool::Release(source);
        source = result;
    }
    if (m_active.empty()) Device::Get().Blit(image, target);
    cameraImage = nullptr;
}

}  // namespace QuarinGame
