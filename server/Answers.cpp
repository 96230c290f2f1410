#include "Answers.h"

#include <unordered_map>

#include "protocol/MessageCatalogue.h"

namespace Server {

namespace {

// A static local, as the Answers objects register during static initialization, in any order.
auto& All() {
    static std::unordered_map<const google::protobuf::Descriptor*, Answers::Answer> all;
    return all;
}

}  // namespace

Answers::Answer& Answers::Add(Answer answer) {
    auto* request = answer.request->GetDescriptor();
    return All()[request] = std::move(answer);
}

const Answers::Answer* Answers::To(const Message& request) {
    auto found = All().find(request.GetDescriptor());
    return found == All().end() ? nullptr : &found->second;
}

}  // namespace Server
