#include "net/ServerClock.h"

#include <cstdlib>

#include "platform/Clock.h"

namespace EngineCore {

using Platform::Clock;

int64_t ServerClock::UniversalMillis() { return Clock::UniversalMillis() + s_offset; }

void ServerClock::Synchronize(int64_t date) {
    constexpr int64_t tolerance = 15'000;  // in milliseconds: a response can be that old when it arrives
    int64_t offset = date - Clock::UniversalMillis();
    if (std::abs(offset - s_offset) > tolerance) s_offset = offset;
}

}  // namespace EngineCore
