#pragma once
#include <memory>
#include <vector>

#include "engine/kernel/AbstractModule.h"
#include "events/SafeAction.h"

namespace EngineCore {

// Real time in seconds, independent of the time scale. Constant within a frame.
class IRealtime {
public:
    virtual ~IRealtime() = default;
    virtual float DeltaTime() const = 0;  // between the last two frames
    virtual float RealTime() const = 0;   // since the start
};

// Timers, in seconds of real time multiplied by Clock::scale. A callback can have only one running timer:
// while it runs, a second one for the same callback is ignored.
class TimeModule final : public SingletonModule<TimeModule> {
public:
    struct TimeFunc {  // a timer
        SafeAction<> handler;
        float time = 0;      // until the next call, in seconds
        float maxTime = 0;   // between two calls, if the timer repeats
        bool loop = false;   // whether it repeats
        bool undead = true;  // whether it repeats forever, instead of for a limited duration
        bool canPause = true;
        float age = 0;                // the remaining duration, in seconds; unused if undead
        SafeAction<> finish_handler;  // called when the duration is over

        TimeFunc& OnComplete(SafeAction<> handler);  // sets finish_handler
    };
    using Timer = std::shared_ptr<TimeFunc>;

    bool Pause = false;  // stops all timers with canPause

    // Calls back at once if the time is 0 or less, else at the start of the first update after the timer has
    // run out. A one-shot timer keeps the receiver of its callback alive, a repeating one doesn't.
    Timer SetTimeout(const SafeAction<>& fun, float time, bool loop = false, bool canPause = true);
    // A loop ends after the duration (see SetTimeInterval), or never if the duration is negative.
    Timer SetTimeout(const SafeAction<>& fun, float time, float duration, bool loop, bool canPause);
    // Repeats forever or for a duration. Never calls back if the interval is 0 or less. The duration only
    // counts down in frames in which the timer fires, by the length of the frame: with frames of 0.5 s, an
    // interval of 1 s and a duration of 2 s give 4 calls, not 2.
    Timer SetTimeInterval(const SafeAction<>& fun, float interval, bool canPause = true);
    Timer SetTimeInterval(const SafeAction<>& fun, float interval, float duration, bool canPause = true);
    void RemoveTimeaction(const SafeAction<>& fun);     // removes the callback's timer
    Timer GetDuplicate(const SafeAction<>& fun) const;  // the callback's running timer, or null

    void Update() override;

    static const IRealtime& GameRealTime();
    // The seconds of this frame that count as playing time. At most 1, so that players lose no time to a long
    // frame, as after minimising the window or on a busy machine.
    static float PlayedFrameTime();

private:
    struct Entry {
        Timer timer;
        Platform::AnyRef receiver;  // null for a repeating timer
    };
    // Seconds to add to a new timer, so that a very long current frame doesn't shorten it.
    float ExtraTimeForNewTimer() const;

    std::vector<Entry> m_timerFuncs;
    std::vector<Entry> m_nextFrameExecuteActionList;  // called at the start of the next update
    uint64_t m_lastTick = 0;                          // number of the last frame that updated the timers
};

}  // namespace EngineCore
