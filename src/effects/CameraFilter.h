#pragma once
#include "effects/PostEffectBase.h"

namespace QuarinGame {

// Effects with a clock and up to four values.
class CameraFilter : public PostEffectBase {
public:
    float TimeX = 1;  // seconds; runs while the effect is drawn, and begins anew after 100

protected:
    using PostEffectBase::PostEffectBase;
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
    virtual Platform::Vec4 Values() const = 0;
};

}  // namespace QuarinGame
