#include "ui/toolkit/UITweener.h"

#include <cmath>

#include "platform/Clock.h"
#include "platform/Log.h"

namespace KXGUI {

using Platform::Clock;

// Tweens are components that animate a value of their object, such as its scale. mFactor is the progress: 0
// at the start value, 1 at the end value. While a tween is enabled, each frame calls Advance(), which changes
// mFactor. If isSkip is set, the tween is stopped: it stays as it is until ResetToBeginning() is called.

void EventDelegate::VisitFields(Platform::FieldVisitor& fields) {
    fields("mTarget", mTarget);
    fields("mMethodName", mMethodName);
    fields("oneShot", oneShot);
}
// A delegate has either a callback or, in prefabs, the name of a method of one of the target's components.
void EventDelegate::Execute() const {
    callback();  // does nothing if it is empty
    if (!mTarget) return;
    for (auto& component : mTarget->Components())
        if (auto call = component->Method(mMethodName)) return call();
    DebugUtil::LogError("Error calling ", mTarget->Name(), ".", mMethodName);
}
bool EventDelegate::Equals(const EventDelegate& other) const {
    // Ignores oneShot, since RemoveOnFinished() doesn't know it.
    return callback == other.callback && mTarget == other.mTarget && mMethodName == other.mMethodName;
}

void UITweener::VisitFields(Platform::FieldVisitor& fields) {
    fields("easeType", easeType);
    fields("style", style);
    fields("animationCurve", animationCurve);
    fields("ignoreTimeScale", ignoreTimeScale);
    fields("delay", delay);
    fields("duration", duration);
    fields("tweenGroup", tweenGroup);
    fields("onFinished", onFinished);
}

void UITweener::Play(bool forward) {
    m_backwards = !forward;
    SetEnabled(true);
    Advance();
}

void UITweener::ResetToBeginning() {
    isSkip = mStarted = false;
    mFactor = m_backwards ? 1 : 0;
    Sample(mFactor, false);
}

void UITweener::ResetAndPlayForward() {
    m_backwards = false;
    ResetToBeginning();
    Play();
}

// Plays from the start value, without repeating. A stopped tween doesn't play until it is reset.
void UITweener::PlayOnce(float newDuration) {
    mStarted = m_backwards = false;
    mFactor = 0;
    duration = newDuration;
    style = Style::Once;
    animationCurve = {};  // an empty curve has no effect
    SetEnabled(true);
}

void UITweener::SetEndAndStop() {
    isSkip = true;
    OnUpdate(1, true);
    CallOnFinished();
}

void UITweener::Sample(float factor, bool isFinished) {
    OnUpdate(animationCurve.At(EaseManager::EasingFromType(easeType, std::clamp(factor, 0.0f, 1.0f))),
             isFinished);
}

void UITweener::Advance() {
    if (isSkip) return;
    double now = ignoreTimeScale ? Clock::UnscaledTime() : Clock::Time();
    if (!mStarted) {
        mStarted = true;
        mStartTime = now + delay;
    }
    if (now < mStartTime) return;

    float seconds = ignoreTimeScale ? Clock::UnscaledDelta() : Clock::Delta();
    float step = duration > 0 ? seconds / duration : 1;
    mFactor += m_backwards ? -step : step;
    bool isBeyondEnd = mFactor > 1 || mFactor < 0;  // beyond either end
    if (style == Style::Loop) {  // repeats only forwards: backwards, it stays at the start value
        if (mFactor > 1) mFactor -= std::floor(mFactor);
    } else if (style == Style::PingPong) {
        if (isBeyondEnd) {  // Turn around, and go back as far as the last step went beyond the end.
            float excess = std::abs(mFactor) - std::floor(std::abs(mFactor));
            mFactor = m_backwards ? excess : 1 - excess;
            m_backwards = !m_backwards;
        }
    } else if (isBeyondEnd || duration <= 0) {
        mFactor = std::clamp(mFactor, 0.0f, 1.0f);
        Sample(mFactor, true);
        SetEnabled(false);
        // A tween that reaches its end within a callback of another tween doesn't call its own callbacks.
        // Only SetEndAndStop() calls them even then.
        static bool isAnyTweenCallingBack = false;
        if (isAnyTweenCallingBack) return;
        isAnyTweenCallingBack = true;
        CallOnFinished();
        isAnyTweenCallingBack = false;
        return;
    }
    Sample(mFactor, false);
}

void UITweener::CallOnFinished() {
    if (std::exchange(m_isCallingFinished, true)) return;  // called again by one of the callbacks
    Platform::AnyRef keep(this);                           // A callback may destroy the tween.
    // Callbacks can change onFinished: a removed callback isn't called any more, an added one only at the
    // next end of the tween.
    for (auto& delegate : std::vector(onFinished)) {
        if (std::none_of(onFinished.begin(), onFinished.end(), [&](auto& f) { return f.Equals(delegate); }))
            continue;
        if (delegate.oneShot) Remove(delegate);
        Platform::Guarded("tween", [&] { delegate.Execute(); });
    }
    m_isCallingFinished = false;
}

void UITweener::Remove(const EventDelegate& delegate) {
    std::erase_if(onFinished, [&](auto& f) { return f.Equals(delegate); });
}

void UITweener::AddOnFinished(const SafeAction<>& callback, bool oneShot) {
    EventDelegate added{callback, oneShot, {}, {}};
    if (std::none_of(onFinished.begin(), onFinished.end(), [&](auto& f) { return f.Equals(added); }))
        onFinished.push_back(added);
}
void UITweener::SetOnFinished(const SafeAction<>& callback) {
    onFinished.clear();
    AddOnFinished(callback);
}
void UITweener::RemoveOnFinished(const SafeAction<>& callback) {
    Remove({callback, /*oneShot=*/false, {}, {}});
}

}  // namespace KXGUI
