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

// Timers, in seconds of game time: real time multiplied by Clock::scale. A callback can have only one running
// timer: while it runs, a second one for the same callback is ignored.
class TimeModule final : public SingletonModule<TimeModule> {
public:
    struct TimeFunc {  // a timer
        SafeAction<> handler;
        float time = 0;      // until the next call, in seconds
        float maxTime = 0;   // between two calls, in seconds
        bool loop = false;   // false: calls back only once, and ignores undead, age and finish_handler
        bool undead = true;  // whether the loop has no end
        bool canPause = true;
        float age = 0;                // despite its name, the remaining duration of a loop that has an end
        SafeAction<> finish_handler;  // called when the loop ends

        TimeFunc& OnComplete(SafeAction<> handler);  // sets finish_handler
    };
    using Timer = std::shared_ptr<TimeFunc>;

    bool Pause = false;  // stops all timers with canPause

    // Calls back in the first update after the timer has run out; with loop, again and again. If the time is
    // 0 or less, calls back once, immediately. Only a timer without loop keeps the callback's receiver alive.
    Timer SetTimeout(const SafeAction<>& fun, float time, bool loop = false, bool canPause = true);
    // A loop ends after the duration (see SetTimeInterval), or never if the duration is negative.
    Timer SetTimeout(const SafeAction<>& fun, float time, float duration, bool loop, bool canPause);
    // Like SetTimeout() with loop, but never calls back if the interval is 0 or less. Each call reduces the
    // remaining duration only by the length of one frame: with frames of 0.5 s, a duration of 2 s gives 4
    // calls, whatever the interval.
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
