#pragma once
#include <cstdint>
#include <memory>
#include <set>

#include "events/SafeAction.h"

namespace google::protobuf {
class Message;
}

// Requests to the game server. A message must not change once it is sent. The reply reaches whoever
// registered for its id.
namespace QuarinGame::GameEvents::NetWorkEvents {

using Request = std::shared_ptr<const google::protobuf::Message>;

inline constinit SafeAction<Request> SendMsg;  // the player waits, under the overlay
// In the background. The button whose tap has sent it rests until it has ended, unless KXGUI::OwnAffairs says
// that nobody waits.
inline constinit SafeAction<Request> SendAsyncMsg;

// The line was lost, and is back. Whoever needs the answer to one of these requests asks again, if only to
// look: the server may have acted. Nothing that pays or starts is repeated. With a ping its news are lost.
inline constinit SafeAction<const std::set<int32_t>& /*requests whose answers were lost*/> OnReconnected;

}  // namespace QuarinGame::GameEvents::NetWorkEvents
