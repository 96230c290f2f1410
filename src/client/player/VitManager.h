#pragma once
#include <cstdint>

#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// Energy comes back by itself, one point a period, up to the cap. The server keeps the true count; this is
// the clock that the player sees between its replies.
class VitManager final : public EngineCore::Singleton<VitManager> {
public:
    // From a reply: milliseconds for one point, and seconds that the present period has run.
    void SetLastAddVitTime(int64_t millisRecoverOneVit, int64_t lastAddVitTime);
    void Tick();  // once a frame

private:
    float m_TotalSecond = 0;  // 0 until the first reply
};

}  // namespace QuarinGame
