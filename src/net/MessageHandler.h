#pragma once
#include <cstdint>
#include <memory>

#include "platform/Callback.h"

namespace google::protobuf {
class Message;
}

namespace EngineCore {

// Distributes server messages by id. Replies aren't matched with requests: each registered handler gets every
// message with its id. Handlers run in the order of registration. Main thread only.
class MessageHandler {
public:
    // Handlers may keep the message. Null if the id is unknown.
    using Reply = std::shared_ptr<const google::protobuf::Message>;
    using Handler = Platform::Callback<void(Reply)>;

    // Keeps the receiver in memory until the handler is removed or the receiver is retired. Registering a
    // handler again moves it to the end.
    static void RegisterMessageHandler(int32_t msgid, const Handler& func);
    static void UnRegisterMessageHandler(int32_t msgid, const Handler& func);

    // If a handler throws, the remaining handlers don't run, and the caller gets the exception.
    static void Call(int32_t msgid, const Reply& msg);
};

}  // namespace EngineCore
