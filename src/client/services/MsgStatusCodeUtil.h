#pragma once
#include <cstdint>
#include <string>

#include "protocol/StatusCodes.h"

namespace QuarinGame {

// Checks the status code of a reply; every reply handler does this first. The table MsgCode tells which codes
// are errors, and has the messages for the player.
namespace MsgStatusCodeUtil {

// Returns whether the code is an error. Shows its message, if there is one.
bool OnError(int32_t code);

// The same for the status of a reply. A missing status means success.
template <class Reply>
bool OnError(const Reply& reply) {
    if constexpr (requires { reply.has_status(); })
        return reply.has_status() && OnError(reply.status().code());
    else
        return reply.has_responsestatus() && OnError(reply.responsestatus().code());
}

}  // namespace MsgStatusCodeUtil
}  // namespace QuarinGame
