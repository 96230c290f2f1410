#include "support/Caller.h"

#include <gtest/gtest.h>

#include "platform/system/Http.h"
#include "protocol/MessageCatalogue.h"

using namespace EngineCore;
using google::protobuf::Message;

static Platform::Http::Reply Post(const std::string& address, const std::string& token,
                                  const Message& request) {
    return Platform::Http::Post(address + "/" + MessageTargetDefine::GetServerUrl(request),
                                {{"accessToken", token}, {"x-clock", std::to_string(Caller::now)}},
                                request.SerializeAsString());
}

void Caller::LogIn() { LogIn(Ask<SCRegGuestResponse>(CSRegGuestRequest()).guest_identify()); }

void Caller::LogIn(const std::string& as) {
    identity = as;
    CSIdentifyCheckRequest request;
    request.set_identify(identity);
    token = Ask<SCIdentifyCheckRepsonse>(request).accesstoken();
}

int Caller::Send(const Message& request) {
    auto reply = Post(m_address, token, request);
    EXPECT_TRUE(reply.Succeeded()) << request.GetTypeName() << ": " << reply.failure << " " << reply.status;
    return std::atoi(reply.headers["msgId"].c_str());
}

void Caller::Exchange(const Message& request, Message& reply) {
    auto answer = Post(m_address, token, request);
    EXPECT_TRUE(answer.Succeeded()) << request.GetTypeName() << ": " << answer.failure << " "
                                    << answer.status;
    EXPECT_EQ(answer.headers["msgId"], std::to_string(MessageDefine::GetMessageId(reply)))
        << request.GetTypeName();
    EXPECT_EQ(answer.headers["Content-Length"], std::to_string(answer.body.size())) << request.GetTypeName();
    EXPECT_TRUE(reply.ParseFromString(answer.body));
}
