#include "effects/Transitions.h"

#include <cmath>

#include "effects/RenderTexturePool.h"
#include "platform/Clock.h"

namespace QuarinGame {

using namespace Platform;

// FrameFadeout captures the image of its first frame, then fades it out over the live image. "Fade factor"
// means the progress of the fade, from 0 to 1, except in m_currentFadeFactor: that is the opacity of the
// captured image, 1 minus the progress.

// Returns the progress: maps currentValue (the elapsed time) from the range iMin..iMax to oMin..oMax, and
// eases it. Eased fades start at oMin only if that is 0: with 0.5, easeInCubic starts at 0.56.
float FrameFadeout::CalculateFadeOutFactor(float currentValue, float iMin, float iMax, float oMin, float oMax,
                                           FadeOutEaseType easeType) {
    float value = (currentValue - iMin) * (oMax - oMin) / (iMax - iMin) + oMin;
    auto toOutputRange = [&](float progress) { return (oMax - oMin) * progress + oMin; };
    switch (easeType) {
        case FadeOutEaseType::easeInCubic:
            return toOutputRange(std::pow(value, 3.0f));
        case FadeOutEaseType::easeOutCubic:
            return toOutputRange(std::pow(value - 1, 3.0f) + 1);
        case FadeOutEaseType::easeInExpo:
            return toOutputRange(std::exp2(10 * (value - 1)));
        case FadeOutEaseType::easeOutExpo:
            return toOutputRange(1 - std::exp2(-10 * value));
        default:
            return value;
    }
}

void FrameFadeout::Update() {
    if (!IsApply || !m_capturedImage) return;
    m_fadeElapsed += Clock::Delta();
    float progress = CalculateFadeOutFactor(m_fadeElapsed, /*iMin=*/0, /*iMax=*/FadeoutDuration,
                                            /*oMin=*/StartFadeFactor, /*oMax=*/1, FadeOutType);
    m_currentFadeFactor = 1 - progress;
    // With easeOutExpo, the opacity is still slightly above 0 at the end of the duration.
    bool isFading = m_fadeElapsed < FadeoutDuration && m_currentFadeFactor > 0 && m_currentFadeFactor <= 1;
    if (isFading) return;
    IsApply = false;  // Draw() is no longer called.
    ReleaseCapturedImage();
}
void FrameFadeout::ReleaseCapturedImage() {
    RenderTexturePool::Release(m_capturedImage);
    m_capturedImage = nullptr;
    m_fadeElapsed = 0;
}
void FrameFadeout::OnDispose() {
    PostEffectBase::OnDispose();
    ReleaseCapturedImage();
}

void FrameFadeout::Draw(RenderTexture& source, RenderTexture* destination) {
    if (!m_capturedImage) {  // First frame: copy the image, and show it unchanged.
        m_capturedImage = RenderTexturePool::GetFullScreen();
        Device::Get().Blit(source, m_capturedImage.Get());
        return Device::Get().Blit(source, destination);
    }
    material->SetTexture("_FadeoutTexture", m_capturedImage);
    material->SetFloat("_FadeoutFactor", m_currentFadeFactor);
    Blit(source, destination);  // with `material`, which draws the captured image over the source
}
void FrameFadeout::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("FadeoutDuration", FadeoutDuration);
    fields("StartFadeFactor", StartFadeFactor);
    fields("FadeOutType", FadeOutType);
}

void WideScreen::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("Size", Size);          // of the visible area; the rest of the image is black
    fields("Smooth", Smooth);      // softness of the area's border
    fields("StretchX", StretchX);  // Larger values shrink the area.
    fields("StretchY", StretchY);
}
void CameraFilter_FX_EarthQuake::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("Speed", Speed);    // random positions per second
    fields("X", X);            // horizontal amplitude
    fields("Y", Y);            // vertical amplitude
    fields("Value4", Value4);  // factor for both amplitudes
}

}  // namespace QuarinGame
