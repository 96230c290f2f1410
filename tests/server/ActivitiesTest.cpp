#include <gmock/gmock.h>

#include <algorithm>

#include "protocol/MessageCatalogue.h"
#include "protocol/StatusCodes.h"
#include "server/ServerFixture.h"

using namespace QuarinGame::MsgStatusCodeUtil;
namespace MessageDefine = EngineCore::MessageDefine;

using ServerActivities = ServerFixture;

TEST_F(ServerActivities, AnnouncesAnActivityAndItsRewardOnce) {
    EXPECT_THAT(FetchPushes(), testing::Not(testing::Contains(MessageDefine::SCActivityNewResponse)));
    m_player.PassTime(30 * 24 * 3600);  // until after the activity's start in February
    m_player.Send(CSPingRequest());     // The next ping delivers the notification.
    EXPECT_THAT(FetchPushes(), testing::Contains(MessageDefine::SCActivityNewResponse));
    EXPECT_THAT(FetchPushes(), testing::Not(testing::Contains(MessageDefine::SCActivityNewResponse)));

    auto list = [&] { return m_player.Send<SCActivityBaseListResponse>(CSActivityBaseListRequest()); };
    ASSERT_EQ(list().baseinfos_size(), 1);
    EXPECT_EQ(list().baseinfos(0).endtime() - list().baseinfos(0).starttime(),
              int64_t{1065} * 24 * 3600 * 1000)
        << "must be the days from February 2027 to the end of 2029";
    CSActivityRewardRequest claim;
    claim.set_id(1);
    EXPECT_TRUE(m_player.Send<SCActivityRewardResponse>(claim).has_responsestatus())
        << "must be refused while the collection is incomplete";
    for (bool completesCollection : {true, false}) {  // The first search drops the missing coffee.
        Search();
        EXPECT_THAT(FetchPushes(), testing::Not(testing::Contains(MessageDefine::SCActivityNewResponse)))
            << "must wait until the search is won";
        ClaimSearch();
        auto pushes = FetchPushes();
        EXPECT_EQ(std::count(pushes.begin(), pushes.end(), MessageDefine::SCActivityNewResponse),
                  completesCollection)
            << "must be sent once, when the collection becomes complete";
    }
    EXPECT_FALSE(m_player.Send<SCActivityRewardResponse>(claim).has_responsestatus());
    EXPECT_EQ(list().baseinfos_size(), 0) << "must be hidden after its reward was claimed";
    EXPECT_EQ(m_player.Send<SCActivityRewardResponse>(claim).responsestatus().code(), ACHIEVEMENT_SUBMITTED);
    constexpr double year = 365 * 24 * 3600;
    m_player.PassTime(3 * year);
    ASSERT_EQ(list().baseinfos_size(), 1) << "must be repeated after its end";
    EXPECT_GT(list().baseinfos(0).endtime(), m_player.now);
}

TEST_F(ServerActivities, TellsWhenTheRewardCanBeClaimed) {
    auto details = [&] {
        CSActivityRequest request;
        request.set_id(1);
        auto reply = m_player.Send<SCActivityDropResponse>(request);
        return std::pair(reply.stage(), reply.hasreward());
    };
    constexpr int warmup = 0, running = 1;
    for (int prop : {World::tool, World::coffee}) Give(prop, 2);  // one more than the activity wants
    EXPECT_EQ(details(), std::pair(warmup, false));
    m_player.PassTime(30 * 24 * 3600);  // until after the start
    EXPECT_EQ(details(), std::pair(running, true));
    CSActivityRewardRequest claim;
    claim.set_id(1);
    m_player.Send(claim);
    EXPECT_EQ(details(), std::pair(running, false)) << "must be claimed only once, though enough is left";
}

// The client hides its red dot for new rewards when the player opens the list of activities. So if another
// reward is waiting after a claim, the server must notify the client again.
TEST(ServerWithTwoActivities, AnnouncesTheNextRewardAfterAClaim) {
    using namespace QuarinGame;
    World world;
    world.tables.Add(ConfActivityBase{
        .id = 2, .activeId = 2, .endTime = "2030-01-01 00:00:00", .startTime = "2027-02-01 00:00:00"});
    world.tables.Add(
        ConfActiveDrop{.id = 2, .rewardid = World::badge, .propids = {World::pizza}, .nums = {1}});
    GameServer server(InTestMode(world.Arguments()));
    TestClient player(server);
    player.LogIn();
    player.PassTime(30 * 24 * 3600);
    for (int prop : {World::tool, World::coffee, World::pizza}) {
        GmAddProp add;
        add.set_propid(prop);
        add.set_count(2);  // more than the activities want
        player.Send(add);
    }
    // Discards the notification of the new activities. A ping only delivers what earlier requests caused.
    player.Send(CSPingRequest());
    player.Send(CSPingRequest());
    for (int activity : {1, 2}) {
        CSActivityRewardRequest claim;
        claim.set_id(activity);
        EXPECT_FALSE(player.Send<SCActivityRewardResponse>(claim).has_responsestatus());
        auto ping = player.Send<SCPingResponse>(CSPingRequest());
        EXPECT_EQ(ping.content_size(), activity == 1) << "must notify only while another reward is waiting";
    }
}

TEST(ServerWithNewTables, OffersARewardAgainWhenItsActivityGetsNewDates) {
    using namespace QuarinGame;
    World world;
    auto setDates = [&](const char* start, const char* end) {
        world.tables.RemoveAll<ConfActivityBase>();
        world.tables.Add(ConfActivityBase{.id = 1, .activeId = 1, .endTime = end, .startTime = start});
    };
    setDates("2026-12-01 00:00:00", "2027-02-01 00:00:00");
    GameServer server(InTestMode(world.Arguments(world.contentFolder + "/players.db")));
    TestClient player(server);
    player.LogIn();
    for (int prop : {World::tool, World::coffee}) {
        GmAddProp add;
        add.set_propid(prop);
        add.set_count(1);
        player.Send(add);
    }
    CSActivityRewardRequest claim;
    claim.set_id(1);
    EXPECT_FALSE(player.Send<SCActivityRewardResponse>(claim).has_responsestatus());
    constexpr double day = 24 * 3600;
    player.PassTime(60 * day);
    EXPECT_EQ(player.Send<SCActivityRewardResponse>(claim).responsestatus().code(), MARKET_OUT_TIME)
        << "must be refused after the activity's end";
    server.Stop();
    setDates("2027-12-01 00:00:00", "2028-02-01 00:00:00");
    server.Start();
    player.PassTime(305 * day);  // until January 2028
    EXPECT_EQ(player.Send<SCActivityBaseListResponse>(CSActivityBaseListRequest()).baseinfos_size(), 1);
}
