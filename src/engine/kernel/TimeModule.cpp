#include "engine/kernel/TimeModule.h"

#include <algorithm>

#include "platform/Clock.h"
#include "platform/Log.h"

namespace EngineCore {

using Platform::Clock;

TimeModule::TimeFunc& TimeModule::TimeFunc::OnComplete(SafeAction<> action) {
    finish_handler = std::move(action);
    return *this;
}

TimeModule::Timer TimeModule::GetDuplicate(const SafeAction<>& fun) const {
    auto found =
        std::find_if(m_timers.begin(), m_timers.end(), [&](auto& e) { return e.timer->handler == fun; });
    return found == m_timers.end() ? nullptr : found->timer;
}

// The first frame after a pause takes in all of it. A timer that is set in that frame, before the tick, would
// lose the whole span.
float TimeModule::PauseBefore() const {
    constexpr float longestFrame = 1;  // seconds
    bool counts = DeltaTime() > longestFrame && m_lastTick != Clock::FrameCount();
    return counts ? DeltaTime() * Clock::scale : 0;
}

TimeModule::Timer TimeModule::SetTimeout(const SafeAction<>& fun, float time, bool loop, bool canPause) {
    return SetTimeout(fun, time, -1, loop, canPause);
}
TimeModule::Timer TimeModule::SetTimeout(const SafeAction<>& fun, float time, float duration, bool loop,
                                         bool canPause) {
    auto timer =
        std::make_shared<TimeFunc>(TimeFunc{fun, time, time, loop, duration < 0, canPause, duration, {}});
    if (!(time > 0)) {
        fun();
    } else if (!GetDuplicate(fun)) {
        timer->time += PauseBefore();
        m_timers.push_back({timer, loop ? Platform::AnyRef() : fun.Receiver()});
    }
    return timer;
}

TimeModule::Timer TimeModule::SetTimeInterval(const SafeAction<>& fun, float interval, bool canPause) {
    return SetTimeInterval(fun, interval, -1, canPause);
}
TimeModule::Timer TimeModule::SetTimeInterval(const SafeAction<>& fun, float interval, float duration,
                                              bool canPause) {
    return interval > 0 ? SetTimeout(fun, interval, duration, true, canPause) : std::make_shared<TimeFunc>();
}

void TimeModule::RemoveTimeaction(const SafeAction<>& fun) {
    auto found =
        std::find_if(m_timers.begin(), m_timers.end(), [&](auto& e) { return e.timer->handler == fun; });
    if (found != m_timers.end()) m_timers.erase(found);
}

float TimeModule::DeltaTime() { return Clock::UnscaledDelta(); }

void TimeModule::Update() {
    for (auto& due : std::exchange(m_due, {})) Platform::Guarded("timer", [&] { due.timer->handler(); });

    m_lastTick = Clock::FrameCount();
    float step = DeltaTime() * Clock::scale;
    std::vector<SafeAction<>> finished;  // they may add and remove timers
    for (size_t i = m_timers.size(); i--;) {
        auto entry = m_timers[i];
        auto& timer = *entry.timer;
        if (!timer.handler.Reaches()) {  // its receiver is gone or retired
            m_timers.erase(m_timers.begin() + i);
            continue;
        }
        if (Pause && timer.canPause) continue;
        timer.time -= step;
        if (timer.time > 0) continue;
        m_due.push_back(entry);
        timer.time = timer.maxTime;
        if (timer.loop && (timer.undead || (timer.age -= step) > 0)) continue;
        m_timers.erase(m_timers.begin() + i);
        if (timer.loop) finished.push_back(timer.finish_handler);
    }
    for (auto& finish : finished) Platform::Guarded("timer", [&] { finish(); });
}

}  // namespace EngineCore
