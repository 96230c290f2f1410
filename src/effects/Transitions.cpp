#include "effects/Transitions.h"

#include <cmath>

#include "effects/RenderTexturePool.h"
#include "platform/Clock.h"

namespace QuarinGame {

using namespace Platform;

// Returns the progress of the fade: maps currentValue from iMin..iMax to oMin..oMax, and eases the result.
// Easing also changes the start: with an oMin of 0.5, easeInCubic starts at 0.56. This is accepted.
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
    if (!IsApply || !m_fadeTexture) return;
    m_fadeElapsed += Clock::Delta();
    m_currentFadeFactor =  // the opacity: 1 minus the progress, which starts at StartFadeFactor
        1 - CalculateFadeOutFactor(m_fadeElapsed, 0, FadeoutDuration, StartFadeFactor, 1, FadeOutType);
    // Also false if the factor is NaN, which happens with a duration of 0.
    bool isFading = m_currentFadeFactor > 0 && m_currentFadeFactor <= 1;
    if (isFading) return;
    IsApply = false;  // Draw() is no longer called.
    ReleaseCapturedImage();
}
void FrameFadeout::ReleaseCapturedImage() {
    RenderTexturePool::Release(m_fadeTexture);
    m_fadeTexture = nullptr;
    m_fadeElapsed = 0;
}
void FrameFadeout::OnDispose() {
    PostEffectBase::OnDispose();
    ReleaseCapturedImage();
}

void FrameFadeout::Draw(RenderTexture& source, RenderTexture* destination) {
    if (!m_fadeTexture) {  // First frame: capture the image, and show it unchanged.
        m_fadeTexture = RenderTexturePool::GetFullScreen();
        Device::Get().Blit(source, m_fadeTexture.Get());
        return Device::Get().Blit(source, destination);
    }
    material->SetTexture("_FadeoutTexture", m_fadeTexture);     // drawn over the live image
    material->SetFloat("_FadeoutFactor", m_currentFadeFactor);  // its opacity, which falls to 0
    Blit(source, destination);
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
    fields("Speed", Speed);
    fields("X", X);            // horizontal amplitude
    fields("Y", Y);            // vertical amplitude
    fields("Value4", Value4);  // factor for both amplitudes
}

}  // namespace QuarinGame
