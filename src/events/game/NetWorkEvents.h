#pragma once
#include <cstdint>
#include <memory>
#include <set>

#include "events/SafeAction.h"

namespace google::protobuf {
class Message;
}

// Requests to the game server. Don't modify a message after sending it. The reply goes to the handlers that
// are registered for its message id.
namespace QuarinGame::GameEvents::NetWorkEvents {

using Request = std::shared_ptr<const google::protobuf::Message>;

inline constinit SafeAction<Request> SendMsg;  // shows the waiting overlay until the reply arrives
// Sends a request in the background. If a button tap caused it, that button ignores taps until the request
// has ended. Create a KXGUI::UnattributedRequests around the call to prevent that.
inline constinit SafeAction<Request> SendAsyncMsg;

// The connection was lost and is back. Handlers fetch the data that the lost replies would have brought.
// Don't repeat requests that buy or start something: the server may have executed them. A lost reply to a
// ping may have carried notifications.
inline constinit SafeAction<const std::set<int32_t>& /*ids of the requests without a reply*/> OnReconnected;

}  // namespace QuarinGame::GameEvents::NetWorkEvents
