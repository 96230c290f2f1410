#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace google::protobuf {
class Message;
}

// What the schema says about its messages: their ids, their paths on the server, their classes. Any thread.
namespace EngineCore {

namespace MessageDefine {
// One for each message with an id: MessageDefine::SCPlayerInfoResponse is 1402.
enum : int32_t {
#include "message_ids.inc"
};
int32_t GetMessageId(const google::protobuf::Message& message);  // 0 for a mere record
}  // namespace MessageDefine

namespace MessageTargetDefine {
// One for each request: MessageTargetDefine::CSSceneEnterRequest is "scene/enter".
#include "message_paths.inc"
std::string GetServerUrl(const google::protobuf::Message& message);  // empty for all but requests
}  // namespace MessageTargetDefine

namespace MessageParser {
// None for an id that no message has. Throws when the bytes are no message of that class.
std::shared_ptr<google::protobuf::Message> Parse(int32_t msgid, std::string_view inputData);
// A new message of that id; none for an unknown one.
std::shared_ptr<google::protobuf::Message> New(int32_t msgid);
}  // namespace MessageParser

}  // namespace EngineCore
