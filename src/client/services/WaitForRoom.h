#pragma once
#include <cstdint>

#include "events/SafeAction.h"

namespace QuarinGame {

// What the player has won stays his when the server can't write it down, for want of room. True when that is
// what its code says: then he makes some room and asks again, or gives up.
bool WaitForRoom(int32_t code, const SafeAction<>& askAgain, const SafeAction<>& giveUp);

}  // namespace QuarinGame
