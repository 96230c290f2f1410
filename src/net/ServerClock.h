#pragma once
#include <cstdint>

namespace EngineCore {

// What the game server tells of times is by its own clock, and the player's may be wrong by hours. Each
// answer says how late it is there; before the first, and where none says so, ours counts.
class ServerClock {
public:
    static int64_t UniversalMillis();  // since 1970
    static void Heed(int64_t date);    // of an answer that has just come

private:
    static inline int64_t s_ahead = 0;  // of ours; below 0 it is behind
};

}  // namespace EngineCore
