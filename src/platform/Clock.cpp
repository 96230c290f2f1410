#include "platform/Clock.h"

#include <chrono>
#include <ctime>

namespace Platform {

// Seconds since the first call. Only differences between the results matter.
static double RealSeconds() {
    using namespace std::chrono;
    static const auto start = steady_clock::now();
    return duration<double>(steady_clock::now() - start).count();
}

double Clock::SinceStart() { return s_isManual ? s_manualSeconds : RealSeconds(); }

double Clock::SinceBoot() {
    if (s_isManual) return s_manualSeconds;
    std::timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) / 1e9;
}

int64_t Clock::UniversalMillis() {
    using namespace std::chrono;
    if (s_isManual) return s_universalMillisAtStart + static_cast<int64_t>(s_manualSeconds * 1000);
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

void Clock::UseManualTime(int64_t universalMillis) {
    s_manualSeconds = SinceStart();  // continues from the current value
    s_universalMillisAtStart = universalMillis - static_cast<int64_t>(s_manualSeconds * 1000);
    s_isManual = true;
}

void Clock::Advance(double seconds) { s_manualSeconds += seconds; }

void Clock::BeginFrame() {
    double now = SinceStart();
    bool isFirstFrame = s_lastFrame < 0;
    s_unscaledDelta = isFirstFrame ? 0 : static_cast<float>(now - s_lastFrame);
    s_lastFrame = now;
    s_delta = s_unscaledDelta * scale;
    s_unscaledTime += s_unscaledDelta;
    s_time += s_delta;
    ++s_frames;
}

}  // namespace Platform
