#pragma once
#include "protocol/StatusCodes.h"

namespace Server {

using namespace QuarinGame;
using namespace QuarinGame::MsgStatusCodeUtil;

// Also for what no honest client asks.
inline constexpr int32_t NotNow = REQUEST_FAST;

// Thrown anywhere in an answer: nothing that it changed is kept, and the reply carries the code.
struct Refusal {
    int32_t code;
};
inline void Demand(bool met, int32_t orElse) {
    if (!met) throw Refusal{orElse};
}

}  // namespace Server
