#include "game/search/SceneBlur.h"

#include "client/GameHooks.h"
#include "config/local/GameConst.h"
#include "effects/BlurEffects.h"
#include "effects/PostEffectBehaviour.h"
#include "events/UIEvent.h"
#include "platform/SceneObject.h"

namespace QuarinGame {

using namespace Platform;

static const AtStart setHook([] {
    EngineCore::EngineCoreEvents::UIEvent::BlurUIBackground =
        Bind<&SceneBlur::HandleBlurUIBackground>(&SceneBlur::Instance());
});

// Fog blurs the scene except where the player has wiped it away: there, ReplacementMaskTexture is white.
void SceneBlur::HandleBlurScene(bool isBlur) {
    m_isFoggy = isBlur;
    Apply();
}
void SceneBlur::HandleBlurUIBackground(bool isBlur) {
    m_isBehindWindow = isBlur;
    Apply();
}

// Blurs the main camera's image, or restores the camera's own settings if there is no fog and no window.
void SceneBlur::Apply() {
    auto camera = Camera::Main();
    auto effects = camera ? camera->Owner()->Get<PostEffectBehaviour>() : Weak<PostEffectBehaviour>();
    if (!effects) return;
    auto blur = effects->GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    if (m_changedBlur != blur) {  // The blur starts, or the camera is new: save the camera's settings.
        m_changedBlur = blur;
        m_original = {blur->downsample, blur->blurSize, blur->blurIterations, blur->masked, blur->IsApply};
    }
    if (!m_isFoggy && !m_isBehindWindow) {
        blur->downsample = m_original.downsample;
        blur->blurSize = m_original.blurSize;
        blur->blurIterations = m_original.blurIterations;
        blur->masked = m_original.masked;
        blur->IsApply = m_original.isApply;
        m_changedBlur = {};
        return;
    }
    constexpr int DOWNLOAD_SAMPLE = 2;  // (sic) downsampling: how often the blur halves the image's size
    constexpr int BLUR_ITERATIONS = 2;
    constexpr float BLUR_SIZE = 4;
    blur->downsample = DOWNLOAD_SAMPLE;
    blur->blurSize = BLUR_SIZE;
    blur->blurIterations = BLUR_ITERATIONS;
    blur->masked = m_original.masked;
    blur->IsApply = true;
    if (!ReplacementMaskTexture) return;  // Only foggy scenes have a mask.
    blur->masked = true;
    blur->m_MaskTexture = ReplacementMaskTexture;
    // Fog needs a stronger blur, but not while a window is open.
    if (!m_isBehindWindow) blur->blurIterations = GameConst::FOGGY_DENSITY;
}

}  // namespace QuarinGame
