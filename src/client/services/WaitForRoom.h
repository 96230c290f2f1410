#pragma once
#include <cstdint>

namespace QuarinGame {

// What the player has won stays his when the server can't write it down, for want of room: whoever asked goes
// on asking.
class WaitForRoom {
public:
    bool Needs(int32_t code);  // the player is told the first time
private:
    bool m_isTold = false;
};

}  // namespace QuarinGame
