#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace google::protobuf {
class Message;
}

// Message ids, server paths and types, from the protocol schema. Can be used on any thread.
namespace EngineCore {

namespace MessageDefine {
// A constant for each message with an id, such as SCPlayerInfoResponse = 1402.
enum : int32_t {
#include "message_ids.inc"
};
int32_t GetMessageId(const google::protobuf::Message& message);  // 0 if it has none
}  // namespace MessageDefine

namespace MessageTargetDefine {
// A constant for each request, such as CSSceneEnterRequest = "scene/enter".
#include "message_paths.inc"
std::string GetServerUrl(const google::protobuf::Message& message);  // empty unless it is a request
}  // namespace MessageTargetDefine

namespace MessageParser {
// Null if the id is unknown. Throws if the bytes are no valid message of that type.
std::shared_ptr<google::protobuf::Message> Parse(int32_t msgid, std::string_view inputData);
// An empty message; null if the id is unknown.
std::shared_ptr<google::protobuf::Message> New(int32_t msgid);
}  // namespace MessageParser

}  // namespace EngineCore
