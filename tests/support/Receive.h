#pragma once
#include "net/MessageHandler.h"
#include "options.pb.h"

// Passes a message to the client, as if the game server had sent it.
template <class Message>
void Receive(const Message& message) {
    EngineCore::MessageHandler::Call(Message::descriptor()->options().GetExtension(::messageId),
                                     std::make_shared<const Message>(message));
}
