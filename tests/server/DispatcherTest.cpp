#include <gtest/gtest.h>

#include <thread>

#include "platform/system/Http.h"
#include "protocol/MessageCatalogue.h"
#include "server/ServerFixture.h"

using ServerDispatcher = ServerFixture;

TEST_F(ServerDispatcher, RespondsToEveryRequestWithoutEndingTheSession) {
    auto* schema = ResponseStatus::descriptor()->file();
    for (int i = 0; i < schema->message_type_count(); ++i) {
        auto& options = schema->message_type(i)->options();
        if (!options.HasExtension(serverTarget)) continue;
        auto id = options.GetExtension(messageId);
        auto request = EngineCore::MessageParser::New(id);
        auto reply = EngineCore::MessageParser::New(id + 1);  // null or another request if there is no reply
        bool hasReply = reply && EngineCore::MessageTargetDefine::GetServerUrl(*reply).empty();
        EXPECT_EQ(m_player.Send(*request), hasReply ? id + 1 : 0) << request->GetTypeName();
    }
}

TEST_F(ServerDispatcher, SurvivesInvalidRequests) {
    using Platform::Http::Post;
    auto& address = m_server.Address();
    std::string oversized(3 << 20, '\xFF');  // The server accepts 1 MiB.
    EXPECT_EQ(Post(address + "/player/info/info", {{"accessToken", m_player.token}}, "\xFF\xFF").status, 400);
    Post(address + "/player/info/info", {{"accessToken", m_player.token}}, oversized);
    Post(address + "/no/such/path", {}, "");
    Post(address + "/../../etc/passwd", {}, "");
    Post(address + "/player/info/info", {{"accessToken", std::string(5000, 'x')}, {"x-clock", "never"}}, "");

    PlayerPropSellRequest sale;
    auto* sold = sale.add_playerprops();
    sold->set_propid(World::tool);
    int before = Info(m_player).coin(), tools = PropCount(World::tool);
    for (int count : {-1, 0, 1000, INT32_MAX, INT32_MIN}) {
        sold->set_count(count);
        EXPECT_TRUE(m_player.Send<PlayerPropSellResposne>(sale).has_reponsestatus()) << count;
    }
    EXPECT_EQ(Info(m_player).coin(), before);
    EXPECT_EQ(PropCount(World::tool), tools);
}

TEST_F(ServerDispatcher, RewardsConcurrentClaimsOnce) {
    Search();
    int before = Info(m_player).coin();
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i) threads.emplace_back([this] { ClaimSearch(); });
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(Info(m_player).coin(), before + ClaimSearch().outputcoin());
}

TEST(ServerOutsideTestMode, RefusesRequestsThatItCannotVerify) {
    World world;
    GameServer server(world.Arguments());
    TestClient player(server);
    player.LogIn();
    auto before = player.Send<SCPlayerInfoResponse>(CSPlayerInfoRequest());
    GmAddAttr command;  // type 0: coins
    command.set_count(1000);
    player.Send(command);
    CSGooglePayChargeRequest purchase;
    purchase.set_jsondata(R"({"orderId":"1","productId":"purse"})");
    EXPECT_TRUE(player.Send<SCGooglePayChargeResponse>(purchase).has_responsestatus());
    CSFBLoginRequest login;
    login.set_fbid("1234");
    EXPECT_TRUE(player.Send<SCFBLoginResponse>(login).has_status());
    auto after = player.Send<SCPlayerInfoResponse>(CSPlayerInfoRequest());
    EXPECT_EQ(after.coin(), before.coin());
    EXPECT_EQ(after.cash(), before.cash());
}
