#include "Handlers.h"

#include <unordered_map>

#include "protocol/MessageCatalogue.h"

namespace Server {

namespace {

// A static local, as the Handlers objects register during static initialization, in any order.
auto& All() {
    static std::unordered_map<const google::protobuf::Descriptor*, Handlers::Handler> all;
    return all;
}

}  // namespace

Handlers::Handler& Handlers::Add(Handler handler) {
    auto* request = handler.request->GetDescriptor();
    return All()[request] = std::move(handler);
}

const Handlers::Handler* Handlers::Find(const Message& request) {
    auto found = All().find(request.GetDescriptor());
    return found == All().end() ? nullptr : &found->second;
}

}  // namespace Server
