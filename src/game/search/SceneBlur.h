#pragma once
#include "engine/kernel/Singleton.h"
#include "platform/render/Texture.h"

namespace QuarinGame {

class BlurWithMask;

// Blurs what the main camera sees: behind a window that asks for it, and in a foggy room, where players wipe
// it away. The room's own setting comes back after both.
class SceneBlur final : public EngineCore::Singleton<SceneBlur> {
public:
    // Clear where the mask is white. A new one counts from the next call on.
    Platform::Ref<Platform::Texture> ReplacementMaskTexture;
    void HandleBlurScene(bool isBlur);         // the fog
    void HandleBlurUIBackground(bool isBlur);  // behind a window

private:
    void Apply();

    bool m_isFoggy = false, m_isBehindWindow = false;
    struct Setting {
        int downsample;
        float blurSize;
        int blurIterations;
        bool masked, isApply;
    } m_own;
    Platform::Weak<BlurWithMask> m_changed;  // whose own setting is kept; none: nothing is changed
};

}  // namespace QuarinGame
