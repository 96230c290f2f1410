#pragma once
#include <cstdint>
#include <memory>

#include "platform/Callback.h"

namespace google::protobuf {
class Message;
}

namespace EngineCore {

// Where the game listens to the server. Requests and replies are not paired: whoever registers for an id gets
// every message of that id, in the order of registering. Main thread only.
class MessageHandler {
public:
    // Shared, so that a handler may keep it. None when the id is unknown to the client.
    using Reply = std::shared_ptr<const google::protobuf::Message>;
    using Handler = Platform::Callback<void(Reply)>;

    // A handler holds its receiver until it is removed or the receiver retires. Registering it again moves it
    // to the end.
    static void RegisterMessageHandler(int32_t msgid, const Handler& func);
    static void UnRegisterMessageHandler(int32_t msgid, const Handler& func);

    // What a handler throws keeps the message from those after it, and goes on to the caller.
    static void Call(int32_t msgid, const Reply& msg);
};

}  // namespace EngineCore
