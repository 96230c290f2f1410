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
    Platform::Log::Error("Error calling ", mTarget->Name(), ".", mMethodName);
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
    fields("onFinished", m_onFinished);
}

void UITweener::Play(bool forward) {
    m_backwards = !forward;
    SetEnabled(true);
    Step();
}

void UITweener::ResetToBeginning() {
    m_isSkip = m_started = false;
    m_factor = m_backwards ? 1 : 0;
    Sample(m_factor, false);
}

void UITweener::ResetAndPlayForward() {
    m_backwards = false;
    ResetToBeginning();
    Play();
}

void UITweener::Restart(float seconds) {
    m_started = m_backwards = false;
    m_factor = 0;
    duration = seconds;
    style = Style::Once;
    animationCurve = {};
    SetEnabled(true);
}

void UITweener::SetEndAndStop() {
    m_isSkip = true;
    OnUpdate(1, true);
    TellFinished();
}

void UITweener::Sample(float factor, bool isFinished) {
    OnUpdate(animationCurve.At(EaseManager::EasingFromType(easeType, std::clamp(factor, 0.0f, 1.0f))),
             isFinished);
}

void UITweener::Step() {
    if (m_isSkip) return;
    double now = ignoreTimeScale ? Clock::UnscaledTime() : Clock::Time();
    if (!m_started) {
        m_started = true;
        m_startTime = now + delay;
    }
    if (now < m_startTime) return;

    float share = duration > 0 ? (ignoreTimeScale ? Clock::UnscaledDelta() : Clock::Delta()) / duration : 1;
    m_factor += m_backwards ? -share : share;
    bool beyond = m_factor > 1 || m_factor < 0;
    if (style == Style::Loop) {
        if (m_factor > 1) m_factor -= std::floor(m_factor);
    } else if (style == Style::PingPong) {
        if (beyond) {
            float past = std::abs(m_factor) - std::floor(std::abs(m_factor));
            m_factor = m_backwards ? past : 1 - past;
            m_backwards = !m_backwards;
        }
    } else if (beyond || duration <= 0) {
        m_factor = std::clamp(m_factor, 0.0f, 1.0f);
        Sample(m_factor, true);
        SetEnabled(false);
        // One that runs out inside another one's callback keeps its own for the next time.
        static bool telling = false;
        if (telling) return;
        telling = true;
        TellFinished();
        telling = false;
        return;
    }
    Sample(m_factor, false);
}

void UITweener::TellFinished() {
    if (std::exchange(m_tells, true)) return;  // one of them ended it once more
    Platform::AnyRef keep(this);
    // What a callback removes is not called any more; what it adds waits for the next end.
    for (auto& finish : std::vector(m_onFinished)) {
        if (std::none_of(m_onFinished.begin(), m_onFinished.end(), [&](auto& f) { return f.Equals(finish); }))
            continue;
        if (finish.oneShot) Remove(finish);
        Platform::Guarded("tween", [&] { finish.Execute(); });
    }
    m_tells = false;
}

void UITweener::Remove(const EventDelegate& finish) {
    std::erase_if(m_onFinished, [&](auto& f) { return f.Equals(finish); });
}

void UITweener::AddOnFinished(const SafeAction<>& callback, bool isRemoveAfterexecute) {
    EventDelegate added{callback, isRemoveAfterexecute, {}, {}};
    if (std::none_of(m_onFinished.begin(), m_onFinished.end(), [&](auto& f) { return f.Equals(added); }))
        m_onFinished.push_back(added);
}
void UITweener::SetOnFinished(const SafeAction<>& callback) {
    m_onFinished.clear();
    AddOnFinished(callback);
}
void UITweener::RemoveOnFinished(const SafeAction<>& callback) { Remove({callback, false, {}, {}}); }

}  // namespace KXGUI
