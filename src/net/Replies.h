#pragma once
#include <set>

#include "net/MessageHandler.h"
#include "options.pb.h"

namespace EngineCore {

// Registers member functions as handlers of server messages. The type of the parameter selects the message:
//
//     void OnPing(const std::shared_ptr<const SCPingResponse>& reply);
//     Replies::Listen<&HttpPingModule::OnPing>(this);
namespace Replies {

// The message type that a handler method takes, and its id.
template <class Method>
struct MethodTraits;
template <class Receiver, class Message_>
struct MethodTraits<void (Receiver::*)(const std::shared_ptr<const Message_>&)> {
    using Message = Message_;
    // messageId is an option that the protocol schema sets for each message.
    static int32_t Id() { return Message::descriptor()->options().GetExtension(::messageId); }
};

// Calls the method if the message has the type of its parameter.
template <auto Method, class T>
void Deliver(T* receiver, const MessageHandler::Reply& reply) {
    using Message = typename MethodTraits<decltype(Method)>::Message;
    if (auto message = std::dynamic_pointer_cast<const Message>(reply)) (receiver->*Method)(message);
}

template <auto Method, class T>
void Listen(T* receiver) {
    MessageHandler::RegisterMessageHandler(MethodTraits<decltype(Method)>::Id(),
                                           Platform::Bind<&Deliver<Method, T>>(receiver));
}
template <auto Method, class T>
void StopListening(T* receiver) {
    MessageHandler::UnRegisterMessageHandler(MethodTraits<decltype(Method)>::Id(),
                                             Platform::Bind<&Deliver<Method, T>>(receiver));
}

// For windows and widgets: listens until the receiver is hidden.
template <auto Method, class T>
void ListenWhileShown(T* receiver) {
    Listen<Method>(receiver);
    receiver->AtHide([receiver] { StopListening<Method>(receiver); });
}

// Returns whether messageIds contains the id of one of these request types. After a connection error,
// HasAny<CSPingRequest>(lostRequests) thus tells whether a ping was lost.
template <class... Requests>
bool HasAny(const std::set<int32_t>& messageIds) {
    return (messageIds.contains(Requests::descriptor()->options().GetExtension(::messageId)) || ...);
}

}  // namespace Replies
}  // namespace EngineCore
