#pragma once
#include <memory>
#include <vector>

#include "engine/kernel/AbstractModule.h"
#include "events/SafeAction.h"

namespace EngineCore {

// Real time in seconds: it doesn't depend on Clock::scale. Constant within a frame.
class IRealtime {
public:
    virtual ~IRealtime() = default;
    virtual float DeltaTime() const = 0;  // between the last two frames
    virtual float RealTime() const = 0;   // since the start
};

// Timers: each calls a callback after a time, once or in a loop. Times are in seconds of game time, which is
// real time multiplied by Clock::scale. When a timer runs out, the next update calls the callback. While a
// callback has a timer, another one can't be set for it: the returned timer never runs.
class TimeModule final : public SingletonModule<TimeModule> {
public:
    struct TimeFunc {  // a timer
        SafeAction<> handler;
        float time = 0;     // until the timer runs out
        float maxTime = 0;  // between two calls of a loop
        bool loop = false;
        bool canPause = true;
        // Only for loops:
        bool undead = true;           // The loop is endless.
        float age = 0;                // Otherwise: its remaining duration, despite the name.
        SafeAction<> finish_handler;  // called when the duration is used up

        TimeFunc& OnComplete(SafeAction<> handler);  // sets finish_handler
    };
    using Timer = std::shared_ptr<TimeFunc>;

    bool Pause = false;  // stops all timers with canPause

    // If the time is 0 or less, calls back once, immediately, even with loop.
    Timer SetTimeout(const SafeAction<>& fun, float time, bool loop = false, bool canPause = true);
    // Sets a loop. If the interval is 0 or less, does nothing.
    Timer SetTimeInterval(const SafeAction<>& fun, float interval, bool canPause = true);
    // The same for a loop with a duration (negative: endless). Caution: the duration limits the number of
    // calls, not the time. Each call uses up only the length of one frame, whatever the interval: with frames
    // of 0.5 s, a duration of 2 s allows 4 calls.
    Timer SetTimeout(const SafeAction<>& fun, float time, float duration, bool loop, bool canPause);
    Timer SetTimeInterval(const SafeAction<>& fun, float interval, float duration, bool canPause = true);

    void RemoveTimeaction(const SafeAction<>& fun);     // removes the callback's timer
    Timer GetDuplicate(const SafeAction<>& fun) const;  // the callback's running timer, or null

    void Update() override;

    static const IRealtime& GameRealTime();  // despite its name, the real time
    // The length of this frame for clocks that count playing time, such as that of a search. At most 1 s, so
    // that players lose no time while the window is minimised. Timers don't use it.
    static float PlayedFrameTime();

private:
    struct Entry {
        Timer timer;
        Platform::AnyRef receiver;  // kept alive until the callback is called; null for a loop
    };
    float ExtraTimeForNewTimer() const;

    std::vector<Entry> m_timerFuncs;                  // the running timers
    std::vector<Entry> m_nextFrameExecuteActionList;  // have run out; called by the next update
    uint64_t m_lastUpdatedFrame = 0;                  // number of the frame in which Update() ran last
};

}  // namespace EngineCore
