#include "game/search/SceneBlur.h"

#include "client/Above.h"
#include "config/local/GameConst.h"
#include "effects/BlurEffects.h"
#include "effects/PostEffectBehaviour.h"
#include "events/UIEvent.h"
#include "platform/SceneObject.h"

namespace QuarinGame {

using namespace Platform;

static const AtStart serve([] {
    EngineCore::EngineCoreEvents::UIEvent::BlurUIBackground =
        Bind<&SceneBlur::HandleBlurUIBackground>(&SceneBlur::Instance());
});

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
    if (m_changed != blur) {
        m_changed = blur;
        m_own = {blur->downsample, blur->blurSize, blur->blurIterations, blur->masked, blur->IsApply};
    }
    if (!m_isFoggy && !m_isBehindWindow) {
        blur->downsample = m_own.downsample;
        blur->blurSize = m_own.blurSize;
        blur->blurIterations = m_own.blurIterations;
        blur->masked = m_own.masked;
        blur->IsApply = m_own.isApply;
        m_changed = {};
        return;
    }
    constexpr int DOWNLOAD_SAMPLE = 2, BLUR_ITERATIONS = 2;
    constexpr float BLUR_SIZE = 4;
    blur->downsample = DOWNLOAD_SAMPLE;
    blur->blurSize = BLUR_SIZE;
    blur->blurIterations = BLUR_ITERATIONS;
    blur->masked = m_own.masked;
    blur->IsApply = true;
    if (!ReplacementMaskTexture) return;
    blur->masked = true;
    blur->m_MaskTexture = ReplacementMaskTexture;
    if (!m_isBehindWindow) blur->blurIterations = GameConst::FOGGY_DENSITY;
}

}  // namespace QuarinGame
