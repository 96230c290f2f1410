#pragma once
#include <cstdint>
#include <string>

#include "protocol/StatusCodes.h"

namespace QuarinGame {

// Whether a reply reports an error: every handler asks this first. The table of message codes says what is
// one, and what the player reads about it.
namespace MsgStatusCodeUtil {

bool OnError(int32_t code);

// Of a whole reply; one without a status went well.
template <class Reply>
bool OnError(const Reply& reply) {
    if constexpr (requires { reply.has_status(); })
        return reply.has_status() && OnError(reply.status().code());
    else
        return reply.has_responsestatus() && OnError(reply.responsestatus().code());
}

}  // namespace MsgStatusCodeUtil
}  // namespace QuarinGame
