#include "protocol/MessageCatalogue.h"

#include <gtest/gtest.h>

using namespace EngineCore;
using google::protobuf::Message;

namespace {

// Creates a message of type T and sets its fields with the function.
template <class T, class Fill>
std::shared_ptr<Message> Filled(Fill fill) {
    auto message = std::make_shared<T>();
    fill(*message);
    return message;
}

}  // namespace

TEST(MessageCatalogue, HasTheIdAndPathOfEachMessage) {
    struct Case {
        std::shared_ptr<Message> message;
        int32_t id;
        std::string path;  // as in the schema, where only some paths start with a slash
    } cases[] = {
        {std::make_shared<ExceptionRemoteLoginResponse>(), 1, ""},
        {std::make_shared<CSSceneEnterRequest>(), 1101, "scene/enter"},
        {std::make_shared<SCPlayerPropRecentResposne>(), 1204, ""},
        {std::make_shared<CSTitleGetRequest>(), 1837, "/player/title/get"},
        {std::make_shared<GiftItem>(), 0, ""},  // only a part of other messages
    };
    for (auto& [message, id, path] : cases) {
        EXPECT_EQ(MessageDefine::GetMessageId(*message), id) << message->GetTypeName();
        EXPECT_EQ(MessageTargetDefine::GetServerUrl(*message), path) << message->GetTypeName();
        if (id) {
            EXPECT_EQ(MessageParser::Parse(id, "")->GetDescriptor(), message->GetDescriptor()) << id;
        }
    }
    EXPECT_EQ(MessageDefine::SCPlayerPropRecentResposne, 1204);
    EXPECT_STREQ(MessageTargetDefine::CSTitleGetRequest, "/player/title/get");
}

TEST(MessageCatalogue, ReturnsNullForUnknownIds) {
    // Parsing these bytes would throw for any message, so null shows that they weren't parsed.
    EXPECT_EQ(MessageParser::Parse(0, "\x08"), nullptr);
    EXPECT_EQ(MessageParser::Parse(2, "\x08"), nullptr);
}

TEST(MessageCatalogue, ThrowsOnInvalidBytes) {
    EXPECT_THROW(MessageParser::Parse(MessageDefine::SCPlayerInfoResponse, "\x08"), std::runtime_error);
}

// Finds wrong field numbers and types in the schema. In the bytes, a field begins with 8 * its number + its
// wire type (0: integer, 2: bytes with their length); \xA1\x9C\x01 is 20001.
TEST(MessageCatalogue, SerializesMessagesAsTheServerExpects) {
    struct Case {
        std::shared_ptr<Message> message;
        std::string bytes;
    } cases[] = {
        {Filled<CSEnterRequest>([](auto& m) { m.set_sceneid(20001); }), "\x10\xA1\x9C\x01"},
        {Filled<CSFinishRequest>([](auto& m) { m.set_sceneid(20001), m.set_result(1); }),
         "\x08\xA1\x9C\x01\x10\x01"},
        {Filled<CSFriendRequest>([](auto& m) { m.set_type(ADDED); }), "\x08\x03"},
        {Filled<CSTaskListRequest>([](auto& m) { m.set_type(1); }), "\x08\x01"},
        {Filled<CSTaskListRequest>([](auto& m) { m.add_taskids(3), m.add_taskids(300); }),
         "\x12\x03\x03\xAC\x02"},
        {Filled<ExceptionResponse>([](auto& m) { m.mutable_status(); }), std::string("\x0A\x00", 2)},
    };
    for (auto& [message, bytes] : cases)
        EXPECT_EQ(message->SerializeAsString(), bytes) << message->GetTypeName();
}
