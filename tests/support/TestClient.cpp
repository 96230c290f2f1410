#include "support/TestClient.h"

#include <gtest/gtest.h>

#include "platform/system/Http.h"
#include "protocol/MessageCatalogue.h"

using namespace EngineCore;
using google::protobuf::Message;

// Sends a request as the client does: the URL depends on the type of the message, and "x-clock" is the
// client's time.
static Platform::Http::Reply Post(const std::string& address, const std::string& token,
                                  const Message& request) {
    return Platform::Http::Post(address + "/" + MessageTargetDefine::GetServerUrl(request),
                                {{"accessToken", token}, {"x-clock", std::to_string(TestClient::now)}},
                                request.SerializeAsString());
}

// Registers a new guest, and logs in as this guest.
void TestClient::LogIn() { LogIn(Send<SCRegGuestResponse>(CSRegGuestRequest()).guest_identify()); }

// An identity is the secret text with which a guest logs in.
void TestClient::LogIn(const std::string& newIdentity) {
    identity = newIdentity;
    CSIdentifyCheckRequest request;
    request.set_identify(identity);
    token = Send<SCIdentifyCheckRepsonse>(request).accesstoken();
}

// Sends a request, and returns the message id of the response.
int TestClient::Send(const Message& request) {
    auto response = Post(m_address, token, request);
    EXPECT_TRUE(response.Succeeded())
        << request.GetTypeName() << ": " << response.failure << " " << response.status;
    return std::atoi(response.headers["msgId"].c_str());
}

// Sends a request and stores the response in `reply`, whose type the response must have.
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
