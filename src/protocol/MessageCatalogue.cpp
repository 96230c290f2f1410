#include "protocol/MessageCatalogue.h"

#include <stdexcept>
#include <unordered_map>

namespace EngineCore {

using google::protobuf::Message;
using google::protobuf::MessageFactory;

// messageId and serverTarget (the path on the server) are options that the protocol schema sets for messages.
int32_t MessageDefine::GetMessageId(const Message& message) {
    return message.GetDescriptor()->options().GetExtension(messageId);
}

std::string MessageTargetDefine::GetServerUrl(const Message& message) {
    return message.GetDescriptor()->options().GetExtension(serverTarget);
}

std::shared_ptr<Message> MessageParser::New(int32_t msgid) {
    static const auto prototypes = [] {
        std::unordered_map<int32_t, const Message*> byId;
        auto* schema = ExceptionResponse::descriptor()->file();  // All messages are in the same file.
        for (int i = 0; i < schema->message_type_count(); ++i) {
            auto* type = schema->message_type(i);
            if (int32_t id = type->options().GetExtension(messageId))
                byId[id] = MessageFactory::generated_factory()->GetPrototype(type);
        }
        return byId;
    }();
    auto found = prototypes.find(msgid);
    return std::shared_ptr<Message>(found == prototypes.end() ? nullptr : found->second->New());
}

std::shared_ptr<Message> MessageParser::Parse(int32_t msgid, std::string_view inputData) {
    auto message = New(msgid);
    if (message && !message->ParseFromArray(inputData.data(), static_cast<int>(inputData.size())))
        throw std::runtime_error("invalid " + message->GetTypeName());
    return message;
}

}  // namespace EngineCore
