#pragma once
#include <memory>

#include "client/session/GlobalInfo.h"

namespace QuarinGame {

// Creates a request with the current player's id.
template <class Request>
std::shared_ptr<Request> MakePlayerRequest() {
    auto request = std::make_shared<Request>();
    request->set_playerid(GlobalInfo::MY_PLAYER_ID);
    return request;
}

}  // namespace QuarinGame
