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

// Returns the callback's running timer, or null.
TimeModule::Timer TimeModule::GetDuplicate(const SafeAction<>& fun) const {
    auto found = std::find_if(m_timerFuncs.begin(), m_timerFuncs.end(),
                              [&](auto& e) { return e.timer->handler == fun; });
    return found == m_timerFuncs.end() ? nullptr : found->timer;
}

// Before a longer frame, the game stood still: usually, its window was minimised.
constexpr float maxPlayedFrameTime = 1;  // in seconds

// For clocks that count playing time, such as that of a search. Timers don't use it.
float TimeModule::PlayedFrameTime() { return std::min(GameRealTime().DeltaTime(), maxPlayedFrameTime); }

// Update() subtracts the length of the frame even from timers that were set in this frame. That only matters
// if the game stood still before it: without this extra time, they would run out much too early.
float TimeModule::ExtraTimeForNewTimer() const {
    float frameTime = GameRealTime().DeltaTime();
    bool isUpdatePending = m_lastUpdatedFrame != Clock::FrameCount();
    return isUpdatePending && frameTime > maxPlayedFrameTime ? frameTime * Clock::scale : 0;
}

constexpr float unlimitedDuration = -1;

TimeModule::Timer TimeModule::SetTimeout(const SafeAction<>& fun, float time, bool loop, bool canPause) {
    return SetTimeout(fun, time, unlimitedDuration, loop, canPause);
}
TimeModule::Timer TimeModule::SetTimeout(const SafeAction<>& fun, float time, float duration, bool loop,
                                         bool canPause) {
    auto timer = std::make_shared<TimeFunc>(TimeFunc{.handler = fun,
                                                     .time = time,
                                                     .maxTime = time,
                                                     .loop = loop,
                                                     .canPause = canPause,
                                                     .undead = duration < 0,  // whether a loop is endless
                                                     .age = duration,         // counts down, despite its name
                                                     .finish_handler = {}});
    if (!(time > 0)) {
        fun();
    } else if (!GetDuplicate(fun)) {
        timer->time += ExtraTimeForNewTimer();
        // A one-shot timer keeps the callback's receiver alive. A loop ends when the receiver is destroyed.
        m_timerFuncs.push_back({timer, loop ? Platform::AnyRef() : fun.Receiver()});
    }
    return timer;  // It isn't running if the callback was called above or already has a timer.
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
            timer.age -= frameTime;  // A call uses up the length of one frame, not the whole interval.
            if (timer.age > 0) continue;
            finishHandlers.push_back(timer.finish_handler);
        }
        m_timerFuncs.erase(m_timerFuncs.begin() + i);
    }
    for (auto& finish : finishHandlers) Platform::Guarded("timer", [&] { finish(); });
}

}  // namespace EngineCore
