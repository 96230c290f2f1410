#pragma once
#include <cstdint>

namespace Platform {

// Seconds, unless another unit is named. The first four stand still within a frame.
class Clock {
public:
    static double Time() { return s_time; }  // stands still at scale 0
    static float Delta() { return s_delta; }
    static double UnscaledTime() { return s_unscaledTime; }
    static float UnscaledDelta() { return s_unscaledDelta; }
    static uint64_t FrameCount() { return s_frames; }
    static double SinceStart();        // real time, read at any moment
    static double SinceBoot();         // the same, but it goes on while the machine sleeps
    static int64_t UniversalMillis();  // since 1970

    static inline float scale = 1;

    // From now on time passes only by Advance: for tests, and for playing faster than life.
    static void TurnByHand(int64_t universalMillis);
    static void Advance(double seconds);
    static bool IsTurnedByHand() { return s_byHand; }

private:
    friend class FrameLoop;
    static void BeginFrame();

    static inline double s_time = 0, s_unscaledTime = 0, s_byHandSeconds = 0, s_lastFrame = -1;
    static inline float s_delta = 0, s_unscaledDelta = 0;
    static inline uint64_t s_frames = 0;
    static inline int64_t s_byHandStart = 0;
    static inline bool s_byHand = false;
};

}  // namespace Platform
