#include "engine/kernel/TimeModule.h"

#include <algorithm>

#include "platform/Clock.h"
#include "platform/Log.h"

namespace EngineCore {

using Platform::Clock;

namespace {
class Realtime final : public IRealtime {
    float DeltaTime() const override { return Clock::UnscaledDelta(); }
    float RealTime() const override { return static_cast<float>(Clock::UnscaledTime()); }
};
}  // namespace

TimeModule::TimeFunc& TimeModule::TimeFunc::OnComplete(SafeAction<> action) {
    finish_handler = std::move(action);
    return *this;
}

TimeModule::Timer TimeModule::GetDuplicate(const SafeAction<>& fun) const {
    auto found = std::find_if(m_timerFuncs.begin(), m_timerFuncs.end(),
                              [&](auto& e) { return e.timer->handler == fun; });
    return found == m_timerFuncs.end() ? nullptr : found->timer;
}

constexpr float maxPlayedFrameTime = 1;  // in seconds; in longer frames, the window was probably minimised
constexpr float unlimitedDuration = -1;

// The part of the frame's length that counts as playing time.
float TimeModule::PlayedFrameTime() { return std::min(GameRealTime().DeltaTime(), maxPlayedFrameTime); }

// For timers that are set in a very long frame, as when a minimised window has been restored. Update() will
// subtract the length of this frame from all timers. Without extra time, a new one would fire too early.
float TimeModule::ExtraTimeForNewTimer() const {
    float frameTime = GameRealTime().DeltaTime();
    bool isUpdatePending = m_lastTick != Clock::FrameCount();
    return isUpdatePending && frameTime > maxPlayedFrameTime ? frameTime * Clock::scale : 0;
}

TimeModule::Timer TimeModule::SetTimeout(const SafeAction<>& fun, float time, bool loop, bool canPause) {
    return SetTimeout(fun, time, unlimitedDuration, loop, canPause);
}
TimeModule::Timer TimeModule::SetTimeout(const SafeAction<>& fun, float time, float duration, bool loop,
                                         bool canPause) {
    auto timer = std::make_shared<TimeFunc>(TimeFunc{.handler = fun,
                                                     .time = time,
                                                     .maxTime = time,
                                                     .loop = loop,
                                                     .undead = duration < 0,  // has no end, if it loops
                                                     .canPause = canPause,
                                                     .age = duration,  // the remaining duration
                                                     .finish_handler = {}});
    if (!(time > 0)) {
        fun();
    } else if (!GetDuplicate(fun)) {
        timer->time += ExtraTimeForNewTimer();
        // Only a one-shot timer keeps its receiver alive.
        m_timerFuncs.push_back({timer, loop ? Platform::AnyRef() : fun.Receiver()});
    }
    return timer;  // Not running if the callback was called above or already has a timer.
}

TimeModule::Timer TimeModule::SetTimeInterval(const SafeAction<>& fun, float interval, bool canPause) {
    return SetTimeInterval(fun, interval, unlimitedDuration, canPause);
}
TimeModule::Timer TimeModule::SetTimeInterval(const SafeAction<>& fun, float interval, float duration,
                                              bool canPause) {
    if (!(interval > 0)) return std::make_shared<TimeFunc>();  // never fires
    return SetTimeout(fun, interval, duration, /*loop=*/true, canPause);
}

void TimeModule::RemoveTimeaction(const SafeAction<>& fun) {
    auto found = std::find_if(m_timerFuncs.begin(), m_timerFuncs.end(),
                              [&](auto& e) { return e.timer->handler == fun; });
    if (found != m_timerFuncs.end()) m_timerFuncs.erase(found);
}

const IRealtime& TimeModule::GameRealTime() {
    static const Realtime m_realTime;
    return m_realTime;
}

void TimeModule::Update() {
    // Timers that ran out in the last update.
    for (auto& due : std::exchange(m_nextFrameExecuteActionList, {}))
        Platform::Guarded("timer", [&] { due.timer->handler(); });

    m_lastTick = Clock::FrameCount();
    float step = GameRealTime().DeltaTime() * Clock::scale;
    std::vector<SafeAction<>> finished;  // called at the end, since they may change the timers
    for (size_t i = m_timerFuncs.size(); i--;) {
        auto entry = m_timerFuncs[i];
        auto& timer = *entry.timer;
        if (!timer.handler.IsCallable()) {
            m_timerFuncs.erase(m_timerFuncs.begin() + i);
            continue;
        }
        if (Pause && timer.canPause) continue;
        timer.time -= step;
        if (timer.time > 0) continue;
        m_nextFrameExecuteActionList.push_back(entry);  // called by the next update
        timer.time = timer.maxTime;                     // for the next call of a loop
        // Loops without an end (undead) go on. The remaining duration (age) of others only decreases here.
        if (timer.loop && (timer.undead || (timer.age -= step) > 0)) continue;
        m_timerFuncs.erase(m_timerFuncs.begin() + i);
        if (timer.loop) finished.push_back(timer.finish_handler);
    }
    for (auto& finish : finished) Platform::Guarded("timer", [&] { finish(); });
}

}  // namespace EngineCore
