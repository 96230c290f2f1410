#pragma once
#include <cstdint>
#include <string>

namespace QuarinGame {

// Whether a reply reports an error: every handler asks this first. The table of message codes says what is
// one, and what the player reads about it.
namespace MsgStatusCodeUtil {

// Codes to which the client answers in its own way.
inline constexpr int32_t VIT_OUT = 7, EXISTED_USER = 8, USER_BIND = 11, FS_ACCESSTOKEN_ERROR = 21,
                         FS_ACCESSTOKEN_TIMEOUT = 22, FRIEND_ADDED = 304;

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
