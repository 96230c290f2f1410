#pragma once
#include "engine/kernel/Singleton.h"
#include "platform/render/Texture.h"

namespace QuarinGame {

class BlurWithMask;

// Blurs the main camera's image: behind windows that ask for it, and in foggy scenes except where the mask is
// white. Restores the camera's own blur settings afterwards.
class SceneBlur final : public EngineCore::Singleton<SceneBlur> {
public:
    // White areas stay sharp; null blurs everything. Takes effect with the next call below.
    Platform::Ref<Platform::Texture> ReplacementMaskTexture;
    void HandleBlurScene(bool isBlur);         // for fog
    void HandleBlurUIBackground(bool isBlur);  // for a window

private:
    void Apply();

    bool m_isFoggy = false, m_isBehindWindow = false;
    struct Setting {
        int downsample;
        float blurSize;
        int blurIterations;
        bool masked, isApply;
    } m_original;
    // The effect that m_original belongs to; null while nothing is blurred.
    Platform::Weak<BlurWithMask> m_overriddenBlur;
};

}  // namespace QuarinGame
