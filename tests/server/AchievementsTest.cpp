#include <gtest/gtest.h>

#include "protocol/StatusCodes.h"
#include "server/ServerFixture.h"

using namespace QuarinGame::MsgStatusCodeUtil;

TEST(ServerAchievements, CountUnlockedBuildings) {
    using namespace QuarinGame;
    World world;
    world.tables.RemoveAll<ConfAchievement>();
    for (auto goal : {AchievementGoal::EventWon, AchievementGoal::BuildingUnlocked})
        world.tables.Add(ConfAchievement{.id = static_cast<int64_t>(goal),
                                         .progress3 = 3,
                                         .progress2 = 2,
                                         .progress1 = 1,
                                         .type = static_cast<int32_t>(goal)});
    for (int64_t id : {2, 3}) world.tables.Add(ConfBuilding{.id = id, .accessibles = 1, .coin = 100});
    world.tables.Add(ConfBuilding{.id = 1, .accessibles = 1});                    // owned from the beginning
    world.tables.Add(ConfBuilding{.id = 4, .accessibles = 1, .unlockLevel = 2});  // without a price
    world.tables.Add(Confetl{.id = 1, .exp = 100, .level = 1});
    GameServer server(InTestMode(world.Arguments()));
    TestClient player(server);
    player.LogIn();
    for (int64_t id : {2, 3}) {
        CSBuildingUnlockReq unlock;
        unlock.set_buildingid(id);
        EXPECT_FALSE(player.Send<SCBuildingUnlockResp>(unlock).has_responsestatus());
    }
    AddAttribute(player, static_cast<int>(EUNM_BASE_REWARD::E_EXP), 100);  // leads to level 2
    auto reply = player.Send<SCAchievementResponse>(CSAchievementRequest());
    EXPECT_EQ(reply.achievements(0).progress(), 0) << "must not count as won incidents";
    EXPECT_EQ(reply.achievements(1).progress(), 3);
}

TEST(ServerWithNewTables, FinishesAchievementsWhoseGoalIsLowered) {
    using namespace QuarinGame;
    World world;
    world.tables.Add(ConfTitle{.id = 2, .name = "regular"});
    constexpr int type = static_cast<int>(AchievementGoal::SignIn);  // counts claimed daily rewards
    // For the second and the third stage. The third one sets `finishtime` and gives the title in `nobility`.
    auto setGoal = [&](int32_t count) {
        world.tables.RemoveAll<ConfAchievement>();
        world.tables.Add(ConfAchievement{.id = 8,
                                         .cash3 = 30,
                                         .progress3 = count,
                                         .progress2 = count,
                                         .cash1 = 10,
                                         .progress1 = 1,
                                         .type = type,
                                         .nobility = "2"});
    };
    setGoal(2);
    GameServer server(InTestMode(world.Arguments(world.contentFolder + "/players.db")));
    TestClient player(server);
    player.LogIn();
    player.Send(CSPlayerCheckInReq());
    auto achievement = [&] {
        return player.Send<SCAchievementResponse>(CSAchievementRequest()).achievements(0);
    };
    auto titles = [&] { return player.Send<SCTitleResponse>(CSTitleRequest()).titles_size(); };
    auto firstStageTime = TestClient::now;
    EXPECT_EQ(achievement().finishtime1(), firstStageTime);
    EXPECT_EQ(achievement().finishtime(), 0);
    EXPECT_EQ(titles(), 1);  // the one that new players have

    server.Stop();
    setGoal(1);
    server.Start();
    player.PassTime(60);
    player.Send(CSPingRequest());
    auto changeTime = TestClient::now;
    player.PassTime(60);
    EXPECT_EQ(achievement().finishtime1(), firstStageTime);
    EXPECT_EQ(achievement().finishtime2(), changeTime);
    EXPECT_EQ(achievement().finishtime(), changeTime);
    EXPECT_EQ(titles(), 2);

    for (int stage : {1, 3})
        for (bool isFirst : {true, false}) {
            CSAchievementSubmitRequest claim;
            claim.set_id(8);
            claim.set_stage(stage);
            int before = Info(player).cash();
            EXPECT_EQ(player.Send<SCAchievementSubmitResponse>(claim).status().code(),
                      isFirst ? SUCCESS : ACHIEVEMENT_SUBMITTED);
            EXPECT_EQ(Info(player).cash() - before, isFirst ? stage * 10 : 0)
                << "stage " << stage << " must pay once";
        }
}
