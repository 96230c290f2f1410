#include <gtest/gtest.h>

#include <algorithm>

#include "server/ServerFixture.h"

using ServerPlayer = ServerFixture;

TEST_F(ServerPlayer, RecoversEnergyOverTime) {
    auto scene = Search();
    auto before = Info(m_player);
    constexpr int secondsPerPoint = 300;
    m_player.PassTime(2 * secondsPerPoint + 100);
    auto after = Info(m_player);
    EXPECT_EQ(after.vit(), before.vit() + 2);
    EXPECT_EQ(after.lastaddvittime(), 100) << "must be the seconds since the last point";
    m_player.PassTime(24 * 3600);
    EXPECT_EQ(Info(m_player).vit(), fullEnergy);
}

TEST_F(ServerPlayer, RecoversNoEnergyForTheTimeAboveTheMaximum) {
    AddAttribute(static_cast<int>(QuarinGame::EUNM_BASE_REWARD::E_VIT), 5);
    m_player.PassTime(24 * 3600);
    int paid = Search().vitconsume();
    EXPECT_EQ(Info(m_player).vit(), fullEnergy + 5 - paid);
}

TEST_F(ServerPlayer, RecoversAllEnergyIfTheClockWasFarAhead) {
    constexpr int day = 24 * 3600;
    m_player.PassTime(365 * day);
    int paid = Search().vitconsume();
    EXPECT_EQ(Info(m_player).vit(), fullEnergy - paid);
    m_player.PassTime(-364 * day);  // The next evening, the clock is right again.
    EXPECT_EQ(Info(m_player).vit(), fullEnergy);
    EXPECT_EQ(Search().vitconsume(), paid);
    EXPECT_EQ(Info(m_player).vit(), fullEnergy - paid) << "must be paid again";
}

TEST_F(ServerPlayer, KeepsLimitsAndCooldownsWhenTheClockIsSetBack) {
    auto useOfficerSkill = [&] {
        return m_player.Send<SCSkillTimerEmitResp>(CSSkillTimerEmitReq()).result();
    };
    for (int jump : {0, 30, 24 * 3600, 365 * 24 * 3600}) {  // seconds by which the clock is set back
        SCOPED_TRACE(jump);
        m_player.PassTime(3 * 24 * 3600);
        EXPECT_EQ(m_player.Send<SCPlayerCheckInResp>(CSPlayerCheckInReq()).result(), granted);
        constexpr int timeLimit = 80 + 20;  // with the 20 s of the officer
        EXPECT_EQ(Search().seconds(), timeLimit);
        Give(World::tool, 1);
        int tools = PropCount(World::tool);
        CSSkillEmitRequest tool;
        tool.set_propid(World::tool);
        tool.set_count(1);
        tool.set_inoroutscene(IN_SCENE);
        EXPECT_EQ(m_player.Send<SCSkillEmitResponse>(tool).result(), granted);
        EXPECT_EQ(useOfficerSkill(), granted);
        PassTimeOnline(30);
        m_player.PassTime(-jump);
        EXPECT_EQ(useOfficerSkill(), denied) << "the cooldown must go on";
        PassTimeOnline(30);
        EXPECT_EQ(useOfficerSkill(), granted);
        PassTimeOnline(timeLimit - 70);  // With the 60 s before, this ends in time.
        EXPECT_FALSE(ClaimSearch().has_responsestatus());
        EXPECT_EQ(PropCount(World::tool), tools - 1) << "must not refund a tool that had its effect";
        int energy = Info(m_player).vit();
        m_player.PassTime(600);
        EXPECT_EQ(Info(m_player).vit(), std::min(energy + 2, fullEnergy));
        auto today = m_player.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq());
        EXPECT_EQ(today.status(), jump > 24 * 3600 ? unclaimedToday : claimedToday)
            << "must stay claimed if the clock is set back by a day, but not if it is set back by a year";
    }
}

TEST(ServerClock, BeginsTheDayAtLocalMidnight) {
    setenv("TZ", "ABC-10", 1);  // ten hours ahead: the test starts at 18:00, or 8:00 universal time
    World world;
    GameServer server(InTestMode(world.Arguments()));
    TestClient player(server);
    player.LogIn();
    auto status = [&] { return player.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq()).status(); };
    player.Send(CSPlayerCheckInReq());
    player.PassTime(6 * 3600 - 60);
    EXPECT_EQ(status(), claimedToday);
    player.PassTime(120);
    EXPECT_EQ(status(), unclaimedToday);
}
