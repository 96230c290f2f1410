#include "net/Replies.h"

#include <gtest/gtest.h>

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
    MessageHandler::Call(1402, info);
    MessageHandler::Call(1402, std::make_shared<SCOfficerListResponse>());
    EXPECT_EQ(banner->coins, 5);
    Replies::StopListening<&Banner::OnInfo>(banner.Get());
    MessageHandler::Call(1402, info);
    EXPECT_EQ(banner->coins, 5);
}

}  // namespace
