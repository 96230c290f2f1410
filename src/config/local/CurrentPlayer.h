#pragma once
#include <string>

#include "events/SafeAction.h"

namespace QuarinGame {

// Gives access to the current player, for values that are stored for each player. The session implements
// these functions, since it belongs to a higher layer.
namespace CurrentPlayer {
inline constinit SafeFunc<int64_t> PlayerId;  // 0 before the login
inline constinit SafeFunc<int32_t> PlayerLevel;
}  // namespace CurrentPlayer

}  // namespace QuarinGame
