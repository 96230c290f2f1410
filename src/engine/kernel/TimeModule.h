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

// Timers, in seconds of real time multiplied by Clock::scale. A callback can have only one running timer: if
// another one is set meanwhile, that one never fires.
class TimeModule final : public SingletonModule<TimeModule> {
public:
    struct TimeFunc {  // a timer
        SafeAction<> handler;
        float time = 0;      // until the next call, in seconds
        float maxTime = 0;   // between two calls, if the timer repeats
        bool loop = false;   // whether it repeats
        bool undead = true;  // whether it repeats forever, and not only for the duration `age`
        bool canPause = true;
        float age = 0;                // what remains of the duration, in seconds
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
    // Repeats forever or for a duration. Never calls back if the interval is 0 or less. Only frames in which
    // the timer fires count towards the duration, so it is exact only for intervals shorter than a frame.
    Timer SetTimeInterval(const SafeAction<>& fun, float interval, bool canPause = true);
    Timer SetTimeInterval(const SafeAction<>& fun, float interval, float duration, bool canPause = true);
    void RemoveTimeaction(const SafeAction<>& fun);     // removes the callback's timer
    Timer GetDuplicate(const SafeAction<>& fun) const;  // null if the callback has no timer

    void Update() override;

    static const IRealtime& GameRealTime();
    // The seconds of this frame that count as playing time. At most 1, so that players lose no time to a long
    // frame, as after a pause or on a busy machine.
    static float PlayedFrameTime();

private:
    struct Entry {
        Timer timer;
        Platform::AnyRef receiver;  // null for a repeating timer
    };
    float ExtraTimeForNewTimer() const;

    std::vector<Entry> m_timerFuncs;
    std::vector<Entry> m_nextFrameExecuteActionList;  // called at the start of the next update
    uint64_t m_lastTick = 0;                          // number of the last frame that updated the timers
};

}  // namespace EngineCore
