#include "net/Replies.h"

#include <gtest/gtest.h>

#include "protocol/MessageCatalogue.h"

using namespace EngineCore;

namespace {

struct Banner : Platform::Object {
    int coins = 0;
    void OnInfo(const std::shared_ptr<const SCPlayerInfoResponse>& reply) { coins += reply->coin(); }
};

TEST(Replies, ReachTheMethodWithTheirParameterType) {
    auto banner = Platform::Make<Banner>();
    Replies::Listen<&Banner::OnInfo>(banner.Get());
    Replies::Listen<&Banner::OnInfo>(banner.Get());  // has no further effect
    auto info = std::make_shared<SCPlayerInfoResponse>();
    info->set_coin(5);
    MessageHandler::Call(MessageDefine::SCPlayerInfoResponse, info);
    // A message of another type than its id says is ignored.
    MessageHandler::Call(MessageDefine::SCPlayerInfoResponse, std::make_shared<SCOfficerListResponse>());
    EXPECT_EQ(banner->coins, 5);
    Replies::StopListening<&Banner::OnInfo>(banner.Get());
    MessageHandler::Call(MessageDefine::SCPlayerInfoResponse, info);
    EXPECT_EQ(banner->coins, 5);
}

}  // namespace
