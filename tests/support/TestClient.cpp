#include "support/TestClient.h"

#include <gtest/gtest.h>

#include "platform/system/Http.h"
#include "protocol/MessageCatalogue.h"

using namespace EngineCore;
using google::protobuf::Message;

static Platform::Http::Reply Post(const std::string& address, const std::string& token,
                                  const Message& request) {
    return Platform::Http::Post(address + "/" + MessageTargetDefine::GetServerUrl(request),
                                {{"accessToken", token}, {"x-clock", std::to_string(TestClient::now)}},
                                request.SerializeAsString());
}

void TestClient::LogIn() { LogIn(Send<SCRegGuestResponse>(CSRegGuestRequest()).guest_identify()); }

void TestClient::LogIn(const std::string& newIdentity) {
    identity = newIdentity;
    CSIdentifyCheckRequest request;
    request.set_identify(identity);
    token = Send<SCIdentifyCheckRepsonse>(request).accesstoken();
}

int TestClient::Send(const Message& request) {
    auto reply = Post(m_address, token, request);
    EXPECT_TRUE(reply.Succeeded()) << request.GetTypeName() << ": " << reply.failure << " " << reply.status;
    return std::atoi(reply.headers["msgId"].c_str());
}

void TestClient::Exchange(const Message& request, Message& reply) {
    auto response = Post(m_address, token, request);
    EXPECT_TRUE(response.Succeeded())
        << request.GetTypeName() << ": " << response.failure << " " << response.status;
    EXPECT_EQ(response.headers["msgId"], std::to_string(MessageDefine::GetMessageId(reply)))
        << request.GetTypeName();
    EXPECT_EQ(response.headers["Content-Length"], std::to_string(response.body.size()))
        << request.GetTypeName();
    EXPECT_TRUE(reply.ParseFromString(response.body));
}
