#pragma once
#include <set>

#include "net/MessageHandler.h"
#include "options.pb.h"

namespace EngineCore {

// Listening to a message by its own class: the method takes it as const std::shared_ptr<const ThatMessage>&,
// and the class knows its id.
namespace Replies {

template <class Method>
struct Of;
template <class Receiver, class Message_>
struct Of<void (Receiver::*)(const std::shared_ptr<const Message_>&)> {
    using Message = Message_;
    static int32_t Id() { return Message::descriptor()->options().GetExtension(::messageId); }
};

template <auto Method, class T>
void Deliver(T* receiver, const MessageHandler::Reply& reply) {
    using Message = typename Of<decltype(Method)>::Message;
    if (auto own = std::dynamic_pointer_cast<const Message>(reply)) (receiver->*Method)(own);
}

template <auto Method, class T>
void Listen(T* receiver) {
    MessageHandler::RegisterMessageHandler(Of<decltype(Method)>::Id(),
                                           Platform::Bind<&Deliver<Method, T>>(receiver));
}
template <auto Method, class T>
void Ignore(T* receiver) {
    MessageHandler::UnRegisterMessageHandler(Of<decltype(Method)>::Id(),
                                             Platform::Bind<&Deliver<Method, T>>(receiver));
}

// Whether a request of one of these classes is among those.
template <class... Requests>
bool HasAny(const std::set<int32_t>& requests) {
    return (requests.contains(Requests::descriptor()->options().GetExtension(::messageId)) || ...);
}

// Of a window or a widget: until it is hidden.
template <auto Method, class T>
void ListenWhileShown(T* receiver) {
    Listen<Method>(receiver);
    receiver->AtHide([receiver] { Ignore<Method>(receiver); });
}

}  // namespace Replies
}  // namespace EngineCore
