#pragma once
#include <memory>
#include <vector>

#include "engine/kernel/AbstractModule.h"
#include "events/SafeAction.h"

namespace EngineCore {

// Seconds of real time, whatever the time scale. They stand still within a frame.
class IRealtime {
public:
    virtual ~IRealtime() = default;
    virtual float DeltaTime() const = 0;  // between the last two frames
    virtual float RealTime() const = 0;   // since the start
};

// Timers, in seconds of real time x the time scale. A callback has one timer at most: setting another one for
// it changes nothing until the first is due or removed.
class TimeModule final : public SingletonModule<TimeModule> {
public:
    struct TimeFunc {
        SafeAction<> handler;
        float time = 0;  // seconds left
        float maxTime = 0;
        bool loop = false, undead = true;
        bool canPause = true;
        float age = 0;  // of a repeating timer's duration: shrinks by one frame each time that it is due
        SafeAction<> finish_handler;

        TimeFunc& OnComplete(SafeAction<> handler);
    };
    using Timer = std::shared_ptr<TimeFunc>;

    bool Pause = false;  // while it is true, those that can pause stand still

    // Runs inside the call when the time is 0 or less; else at the start of the tick after it is due. A
    // one-shot timer holds its receiver until then, a repeating one does not.
    Timer SetTimeout(const SafeAction<>& fun, float time, bool loop = false, bool canPause = true);
    Timer SetTimeout(const SafeAction<>& fun, float interval, float duration, bool loop, bool canPause);
    // Again and again, without end or for a duration. That counts the frames in which it is due, not the time
    // between them: so it fits intervals that are shorter than a frame.
    Timer SetTimeInterval(const SafeAction<>& fun, float interval, bool canPause = true);
    Timer SetTimeInterval(const SafeAction<>& fun, float interval, float duration, bool canPause = true);
    void RemoveTimeaction(const SafeAction<>& fun);
    Timer GetDuplicate(const SafeAction<>& fun) const;  // the pending one, or none

    void Update() override;

    static const IRealtime& GameRealTime();
    // What a clock takes from the player in this frame: he shall not lose by a pause, nor by a busy machine.
    static float PlayedTime();

private:
    struct Entry {
        Timer timer;
        Platform::AnyRef receiver;  // held for a one-shot timer
    };
    float PauseBefore() const;

    std::vector<Entry> m_timerFuncs;
    std::vector<Entry> m_nextFrameExecuteActionList;  // called at the start of the next tick
    uint64_t m_lastTick = 0;                          // the frame in which the timers went on
};

}  // namespace EngineCore
