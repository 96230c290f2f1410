#pragma once
#include <cstdint>
#include <string>

#include "protocol/StatusCodes.h"

namespace QuarinGame {

// Checks replies for errors; every reply handler calls it first. The table MsgCode defines which codes are
// errors and the messages for the player, which are shown here.
namespace MsgStatusCodeUtil {

bool OnError(int32_t code);

// Checks the status of a reply. A missing status means success.
template <class Reply>
bool OnError(const Reply& reply) {
    if constexpr (requires { reply.has_status(); })
        return reply.has_status() && OnError(reply.status().code());
    else
        return reply.has_responsestatus() && OnError(reply.responsestatus().code());
}

}  // namespace MsgStatusCodeUtil
}  // namespace QuarinGame
