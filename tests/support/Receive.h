#pragma once
#include "net/MessageHandler.h"
#include "options.pb.h"

// A message as the game server would send it.
template <class Message>
void Receive(const Message& message) {
    EngineCore::MessageHandler::Call(Message::descriptor()->options().GetExtension(::messageId),
                                     std::make_shared<const Message>(message));
}
