#include <gtest/gtest.h>

#include "server/ServerFixture.h"

using ServerTitles = ServerFixture;

TEST_F(ServerTitles, AppliesTheBenefitsOfTheWornTitle) {
    int seconds = Search().seconds(), coins = ClaimSearch().outputcoin();
    CSTitleActiveRequest wear;
    wear.set_titleid(1);  // New players have this title.
    EXPECT_FALSE(m_player.Send<SCTitleActiveResponse>(wear).has_status());
    EXPECT_EQ(m_player.Send<SCTitleGetResponse>(CSTitleGetRequest()).title().titleid(), 1);
    EXPECT_EQ(Search().seconds(), seconds + 7);
    EXPECT_EQ(ClaimSearch().outputcoin(), coins * 3 / 2);  // 50 % more
    wear.set_titleid(2);
    EXPECT_TRUE(m_player.Send<SCTitleActiveResponse>(wear).has_status());
}

TEST(ServerTitlesWithDeadline, CanBeEarnedAgain) {
    using namespace QuarinGame;
    World world;
    constexpr int64_t title = 2, dayMillis = 24 * 3600 * 1000;
    world.tables.Add(ConfTitle{.id = title, .expire = 1});
    for (int64_t task : {11, 12})  // already completed when the player gets them
        world.tables.Add(ConfTask{.id = task,
                                  .rewardTitleId = title,
                                  .conditionLevel = 1,
                                  .triggerKey = World::byLevel,
                                  .triggerValue = "1"});
    GameServer server(InTestMode(world.Arguments()));
    TestClient player(server);
    player.LogIn();
    auto tasks = player.Send<SCTaskIdListResponse>(CSTaskIdListRequest());
    for (auto& task : tasks.taskidinfos()) {
        if (task.taskid() < 11) continue;
        player.PassTime(2 * 24 * 3600);
        CSTaskCommitRequest claim;
        claim.set_playertaskid(task.playertaskid());
        EXPECT_EQ(player.Send<SCTaskCommitResponse>(claim).titleid(), title);
        auto reply = player.Send<SCTitleResponse>(CSTitleRequest());
        ASSERT_EQ(reply.titles_size(), 2);  // New players have one.
        EXPECT_EQ(reply.titles(1).deadline(), TestClient::now + dayMillis);
    }
}
