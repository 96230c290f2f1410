#pragma once
#include <cstdint>

namespace Platform {

// Times are in seconds unless the name says otherwise.
// The values from Time() to FrameCount() only change between frames.
class Clock {
public:
    static double Time() { return s_time; }  // stops at scale 0
    static float Delta() { return s_delta; }
    static double UnscaledTime() { return s_unscaledTime; }
    static float UnscaledDelta() { return s_unscaledDelta; }
    static uint64_t FrameCount() { return s_frames; }
    static double SinceStart();        // real time, changes within a frame too
    static double SinceBoot();         // the same, but includes the time while the computer was suspended
    static int64_t UniversalMillis();  // since 1970, in UTC

    static inline float scale = 1;

    // From now on time passes only through Advance: for tests, and to play faster than real time.
    static void UseManualTime(int64_t universalMillis);
    static void Advance(double seconds);
    static bool IsTimeManual() { return s_isManual; }

private:
    friend class FrameLoop;
    static void BeginFrame();

    static inline double s_time = 0, s_unscaledTime = 0, s_manualSeconds = 0, s_lastFrame = -1;
    static inline float s_delta = 0, s_unscaledDelta = 0;
    static inline uint64_t s_frames = 0;
    static inline int64_t s_universalMillisAtStart = 0;
    static inline bool s_isManual = false;
};

}  // namespace Platform
