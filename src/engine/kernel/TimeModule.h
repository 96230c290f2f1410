#pragma once
#include <memory>
#include <vector>

#include "engine/kernel/AbstractModule.h"
#include "events/SafeAction.h"

namespace EngineCore {

// Real time in seconds. The values only change between frames.
class IRealtime {
public:
    virtual ~IRealtime() = default;
    virtual float DeltaTime() const = 0;  // since the previous frame
    virtual float RealTime() const = 0;   // since the game was started
};

// Timers: each calls a callback after some time, once or in a loop. Times are in seconds of game time, which
// is real time multiplied by Clock::scale. Update() runs once per frame and counts all timers down. When one
// has run out, the next Update() calls its callback.
// A callback can have only one running timer. While it has one, SetTimeout() and SetTimeInterval() don't
// start another for it: the timer that they return never runs.
class TimeModule final : public SingletonModule<TimeModule> {
public:
    struct TimeFunc;  // a timer
    using Timer = std::shared_ptr<TimeFunc>;

    // If the time is 0 or less, calls back once, immediately, even with `loop`.
    Timer SetTimeout(const SafeAction<>& fun, float time, bool loop = false, bool canPause = true);
    // Sets a loop. If the interval is 0 or less, never calls back.
    Timer SetTimeInterval(const SafeAction<>& fun, float interval, bool canPause = true);

    // The same, but a loop ends after a number of calls: `duration` divided by the length of a frame. With
    // frames of 0.5 s, a duration of 2 s allows 4 calls, even if the interval is 1 minute. If the duration is
    // negative, the loop is endless. Without `loop`, the duration is ignored.
    Timer SetTimeout(const SafeAction<>& fun, float time, float duration, bool loop, bool canPause);
    Timer SetTimeInterval(const SafeAction<>& fun, float interval, float duration, bool canPause = true);

    void RemoveTimeaction(const SafeAction<>& fun);     // removes the callback's running timer
    Timer GetDuplicate(const SafeAction<>& fun) const;  // the callback's running timer, or null

    bool Pause = false;  // stops all timers with canPause
    void Update() override;

    struct TimeFunc {
        SafeAction<> handler;  // the callback
        float time = 0;        // what is left until the timer runs out
        float maxTime = 0;     // the interval of a loop
        bool loop = false;
        bool canPause = true;

        // Only for loops. A loop is either endless ("undead"), or ends when its duration is used up.
        bool undead = true;
        float age = 0;                // the remaining duration: each call subtracts the length of a frame
        SafeAction<> finish_handler;  // called when the duration is used up

        TimeFunc& OnComplete(SafeAction<> action);  // sets finish_handler
    };

    static const IRealtime& GameRealTime();  // the real time, not the game time
    // DeltaTime() for clocks that count playing time, such as the time limit of a search for hidden objects.
    // It is at most 1 s, so that the time while the window is minimised doesn't count. Timers don't use it.
    static float PlayedFrameTime();

private:
    struct Entry {
        Timer timer;
        // Keeps the callback's object in memory until the call. Null for a loop, which ends with the object.
        Platform::AnyRef receiver;
    };
    std::vector<Entry> m_timerFuncs;                  // the running timers
    std::vector<Entry> m_nextFrameExecuteActionList;  // have run out; the next Update() calls them
    uint64_t m_lastUpdatedFrame = 0;                  // number of the frame in which Update() ran last
};

}  // namespace EngineCore
