#include "ui/toolkit/UITweener.h"

#include <cmath>

#include "platform/Clock.h"
#include "platform/Log.h"

namespace KXGUI {

using Platform::Clock;

void EventDelegate::VisitFields(Platform::FieldVisitor& fields) {
    fields("mTarget", mTarget);
    fields("mMethodName", mMethodName);
    fields("oneShot", oneShot);
}
void EventDelegate::Execute() const {
    callback();
    if (!mTarget) return;
    for (auto& component : mTarget->Components())
        if (auto call = component->Method(mMethodName)) return call();
    DebugUtil::LogError("Error calling ", mTarget->Name(), ".", mMethodName);
}
bool EventDelegate::Equals(const EventDelegate& other) const {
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
    Step();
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

void UITweener::Restart(float seconds) {
    mStarted = m_backwards = false;
    mFactor = 0;
    duration = seconds;
    style = Style::Once;
    animationCurve = {};
    SetEnabled(true);
}

void UITweener::SetEndAndStop() {
    isSkip = true;
    OnUpdate(1, true);
    CallFinished();
}

void UITweener::Sample(float factor, bool isFinished) {
    OnUpdate(animationCurve.At(EaseManager::EasingFromType(easeType, std::clamp(factor, 0.0f, 1.0f))),
             isFinished);
}

void UITweener::Step() {
    if (isSkip) return;
    double now = ignoreTimeScale ? Clock::UnscaledTime() : Clock::Time();
    if (!mStarted) {
        mStarted = true;
        mStartTime = now + delay;
    }
    if (now < mStartTime) return;

    float share = duration > 0 ? (ignoreTimeScale ? Clock::UnscaledDelta() : Clock::Delta()) / duration : 1;
    mFactor += m_backwards ? -share : share;
    bool beyond = mFactor > 1 || mFactor < 0;
    if (style == Style::Loop) {
        if (mFactor > 1) mFactor -= std::floor(mFactor);
    } else if (style == Style::PingPong) {
        if (beyond) {
            float past = std::abs(mFactor) - std::floor(std::abs(mFactor));
            mFactor = m_backwards ? past : 1 - past;
            m_backwards = !m_backwards;
        }
    } else if (beyond || duration <= 0) {
        mFactor = std::clamp(mFactor, 0.0f, 1.0f);
        Sample(mFactor, true);
        SetEnabled(false);
        // If this tween ends within a callback of another one, its own callbacks wait for its next end.
        static bool telling = false;
        if (telling) return;
        telling = true;
        CallFinished();
        telling = false;
        return;
    }
    Sample(mFactor, false);
}

void UITweener::CallFinished() {
    if (std::exchange(m_isCalling, true)) return;  // called again by one of the callbacks
    Platform::AnyRef keep(this);
    // Callbacks can remove and add others. Added ones are called at the next end.
    for (auto& finish : std::vector(onFinished)) {
        if (std::none_of(onFinished.begin(), onFinished.end(), [&](auto& f) { return f.Equals(finish); }))
            continue;
        if (finish.oneShot) Remove(finish);
        Platform::Guarded("tween", [&] { finish.Execute(); });
    }
    m_isCalling = false;
}

void UITweener::Remove(const EventDelegate& finish) {
    std::erase_if(onFinished, [&](auto& f) { return f.Equals(finish); });
}

void UITweener::AddOnFinished(const SafeAction<>& callback, bool isRemoveAfterexecute) {
    EventDelegate added{callback, isRemoveAfterexecute, {}, {}};
    if (std::none_of(onFinished.begin(), onFinished.end(), [&](auto& f) { return f.Equals(added); }))
        onFinished.push_back(added);
}
void UITweener::SetOnFinished(const SafeAction<>& callback) {
    onFinished.clear();
    AddOnFinished(callback);
}
void UITweener::RemoveOnFinished(const SafeAction<>& callback) { Remove({callback, false, {}, {}}); }

}  // namespace KXGUI
