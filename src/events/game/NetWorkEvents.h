#pragma once
#include <memory>

#include "events/SafeAction.h"

namespace google::protobuf {
class Message;
}

// Requests to the game server. A message must not change once it is sent. The reply reaches whoever
// registered for its id.
namespace QuarinGame::GameEvents::NetWorkEvents {

using Request = std::shared_ptr<const google::protobuf::Message>;

inline constinit SafeAction<Request> SendMsg;       // the player waits, under the overlay
inline constinit SafeAction<Request> SendAsyncMsg;  // in the background

}  // namespace QuarinGame::GameEvents::NetWorkEvents
