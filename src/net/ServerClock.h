#pragma once
#include <cstdint>

namespace EngineCore {

// The game server's clock. Times in its messages refer to it, and the clock of the player's computer can be
// wrong by hours. Equals the local clock until a response with a date arrives.
class ServerClock {
public:
    static int64_t UniversalMillis();       // since 1970
    static void Synchronize(int64_t date);  // with the date of a response that has just arrived

private:
    static inline int64_t s_offset = 0;  // server time minus local time, in milliseconds
};

}  // namespace EngineCore
