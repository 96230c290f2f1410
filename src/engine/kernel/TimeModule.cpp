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

const IRealtime& TimeModule::GameRealTime() {
    static const Realtime m_realTime;
    return m_realTime;
}

// If a frame takes longer than this, the game stood still: usually, its window was minimised.
constexpr float maxPlayedFrameTime = 1;  // in seconds

// For clocks that count playing time, such as the time limit of a search. Timers use the whole frame time.
float TimeModule::PlayedFrameTime() { return std::min(GameRealTime().DeltaTime(), maxPlayedFrameTime); }

// Update() subtracts the time since the previous frame from all timers, even from those that were set just
// before it. Usually this is too short to matter. But after a standstill, these new timers would run out much
// too early. So they get the same time in addition.
static float ExtraTimeAfterStandstill(bool isUpdatePending) {
    float frameTime = TimeModule::GameRealTime().DeltaTime();
    return isUpdatePending && frameTime > maxPlayedFrameTime ? frameTime * Clock::scale : 0;
}

// Returns the callback's running timer, or null.
TimeModule::Timer TimeModule::GetDuplicate(const SafeAction<>& fun) const {
    auto found = std::find_if(m_timerFuncs.begin(), m_timerFuncs.end(),
                              [&](auto& e) { return e.timer->handler == fun; });
    return found == m_timerFuncs.end() ? nullptr : found->timer;
}

constexpr float endless = -1;  // as the duration of a loop

TimeModule::Timer TimeModule::SetTimeout(const SafeAction<>& fun, float time, bool loop, bool canPause) {
    return SetTimeout(fun, time, endless, loop, canPause);
}
// `duration` is only for loops. Despite its name, it limits the number of calls, not the time: each call
// subtracts the length of a frame from it, not the interval.
TimeModule::Timer TimeModule::SetTimeout(const SafeAction<>& fun, float time, float duration, bool loop,
                                         bool canPause) {
    auto timer = std::make_shared<TimeFunc>(TimeFunc{.handler = fun,
                                                     .time = time,
                                                     .maxTime = time,
                                                     .loop = loop,
                                                     .canPause = canPause,
                                                     .undead = duration < 0,  // an endless loop
                                                     .age = duration,         // shrinks with each call
                                                     .finish_handler = {}});
    if (!(time > 0)) {
        fun();
    } else if (!GetDuplicate(fun)) {
        bool isUpdatePending = m_lastUpdatedFrame != Clock::FrameCount();
        timer->time += ExtraTimeAfterStandstill(isUpdatePending);
        // A one-shot timer keeps the callback's receiver alive. A loop ends when the receiver is destroyed.
        m_timerFuncs.push_back({timer, loop ? Platform::AnyRef() : fun.Receiver()});
    }
    return timer;  // It isn't running if the callback was called above or already has a timer.
}

TimeModule::Timer TimeModule::SetTimeInterval(const SafeAction<>& fun, float interval, bool canPause) {
    return SetTimeInterval(fun, interval, endless, canPause);
}
TimeModule::Timer TimeModule::SetTimeInterval(const SafeAction<>& fun, float interval, float duration,
                                              bool canPause) {
    if (!(interval > 0)) return std::make_shared<TimeFunc>();  // never fires
    return SetTimeout(fun, interval, duration, /*loop=*/true, canPause);
}

// The action is called when the duration of a loop is used up.
TimeModule::TimeFunc& TimeModule::TimeFunc::OnComplete(SafeAction<> action) {
    finish_handler = std::move(action);
    return *this;
}

void TimeModule::RemoveTimeaction(const SafeAction<>& fun) {
    auto found = std::find_if(m_timerFuncs.begin(), m_timerFuncs.end(),
                              [&](auto& e) { return e.timer->handler == fun; });
    if (found != m_timerFuncs.end()) m_timerFuncs.erase(found);
}

void TimeModule::Update() {
    // Call the callbacks of the timers that ran out in the last update.
    for (auto& due : std::exchange(m_nextFrameExecuteActionList, {}))
        Platform::Guarded("timer", [&] { due.timer->handler(); });

    m_lastUpdatedFrame = Clock::FrameCount();
    float frameTime = GameRealTime().DeltaTime() * Clock::scale;
    std::vector<SafeAction<>> finishHandlers;  // called at the end, since they may change the timers
    for (size_t i = m_timerFuncs.size(); i--;) {
        auto entry = m_timerFuncs[i];
        auto& timer = *entry.timer;
        if (!timer.handler.IsCallable()) {  // The receiver was destroyed.
            m_timerFuncs.erase(m_timerFuncs.begin() + i);
            continue;
        }
        if (Pause && timer.canPause) continue;
        timer.time -= frameTime;
        if (timer.time > 0) continue;
        m_nextFrameExecuteActionList.push_back(entry);
        if (timer.loop) {
            timer.time = timer.maxTime;
            if (timer.undead) continue;
            timer.age -= frameTime;  // what is left of the duration
            if (timer.age > 0) continue;
            finishHandlers.push_back(timer.finish_handler);
        }
        m_timerFuncs.erase(m_timerFuncs.begin() + i);
    }
    for (auto& finish : finishHandlers) Platform::Guarded("timer", [&] { finish(); });
}

}  // namespace EngineCore
