#include "net/ServerClock.h"

#include <cstdlib>

#include "platform/Clock.h"

namespace EngineCore {

using Platform::Clock;

int64_t ServerClock::UniversalMillis() { return Clock::UniversalMillis() + s_ahead; }

void ServerClock::Heed(int64_t date) {
    constexpr int64_t longestWay = 15'000;  // in milliseconds: a response can be that old when it arrives
    int64_t ahead = date - Clock::UniversalMillis();
    if (std::abs(ahead - s_ahead) > longestWay) s_ahead = ahead;
}

}  // namespace EngineCore
