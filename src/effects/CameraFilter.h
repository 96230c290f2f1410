#pragma once
#include "effects/PostEffectBase.h"

namespace QuarinGame {

// Base of effects whose shader gets a time and up to four values.
class CameraFilter : public PostEffectBase {
public:
    float TimeX = 1;  // in seconds; counts while the effect is drawn, and wraps at 100

protected:
    using PostEffectBase::PostEffectBase;
    void Draw(Platform::RenderTexture& source, Platform::RenderTexture* destination) override;
    virtual Platform::Vec4 Values() const = 0;
};

}  // namespace QuarinGame
