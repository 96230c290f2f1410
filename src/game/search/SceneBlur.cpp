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

// The main camera's image is blurred in fog, and behind windows that ask for it. ReplacementMaskTexture is
// white where the player has wiped the fog away: these areas stay sharp, also behind a window.
void SceneBlur::HandleBlurScene(bool isBlur) {
    m_isFoggy = isBlur;
    Apply();
}
void SceneBlur::HandleBlurUIBackground(bool isBlur) {
    m_isBehindWindow = isBlur;
    Apply();
}

void SceneBlur::Apply() {
    auto camera = Camera::Main();
    auto effects = camera ? camera->Owner()->Get<PostEffectBehaviour>() : Weak<PostEffectBehaviour>();
    if (!effects) return;
    auto blur = effects->GetPostFX<BlurWithMask>(EffectType::BlurWithMask);
    if (m_overriddenBlur != blur) {  // The blur starts, or the camera is new: save the camera's settings.
        m_overriddenBlur = blur;
        m_original = {blur->downsample, blur->blurSize, blur->blurIterations, blur->masked, blur->IsApply};
    }
    // Restore them first, even if the blur goes on: fog that has ended must not leave its mask behind.
    blur->downsample = m_original.downsample;
    blur->blurSize = m_original.blurSize;
    blur->blurIterations = m_original.blurIterations;
    blur->masked = m_original.masked;
    blur->IsApply = m_original.isApply;
    if (!m_isFoggy && !m_isBehindWindow) {
        m_overriddenBlur = {};
        return;
    }
    constexpr int DOWNLOAD_SAMPLE = 2;  // meant as "downsample": how many times the image's size is halved
    constexpr int BLUR_ITERATIONS = 2;
    constexpr float BLUR_SIZE = 4;
    blur->downsample = DOWNLOAD_SAMPLE;
    blur->blurSize = BLUR_SIZE;
    blur->blurIterations = BLUR_ITERATIONS;
    blur->IsApply = true;
    if (!ReplacementMaskTexture) return;  // Only foggy scenes have a mask.
    blur->masked = true;
    blur->m_MaskTexture = ReplacementMaskTexture;
    // Fog has a stronger blur of its own. The blur behind a window is the same in all scenes.
    if (!m_isBehindWindow) blur->blurIterations = GameConst::FOGGY_DENSITY;
}

}  // namespace QuarinGame
