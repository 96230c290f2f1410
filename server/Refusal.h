#pragma once
#include "protocol/StatusCodes.h"

namespace Server {

using namespace QuarinGame;
using namespace QuarinGame::MsgStatusCodeUtil;

// The general refusal, also for invalid requests.
inline constexpr int32_t NotAllowed = REQUEST_FAST;

// Request handlers throw this to roll back their changes and send the status code in the reply.
struct Refusal {
    int32_t code;
};
// Refuses the request if a condition isn't met.
inline void Demand(bool isMet, int32_t code) {
    if (!isMet) throw Refusal{code};
}

}  // namespace Server
