#pragma once
#include <cstdint>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// Countdown to the next energy point. Energy regenerates by one point per period, up to a maximum. The server
// has the exact value; this class predicts it between replies.
class VitManager final : public EngineCore::Singleton<VitManager> {
public:
    // Call with the server's values: milliseconds per point, and seconds since the last point.
    void SetLastAddVitTime(int64_t millisRecoverOneVit, int64_t lastAddVitTime);
    void Tick();  // once a frame

private:
    float m_TotalSecond = 0;  // seconds until the next point; 0 before the first reply
};

}  // namespace QuarinGame
