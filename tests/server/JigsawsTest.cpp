#include <gtest/gtest.h>

#include "server/ServerFixture.h"

using ServerJigsaws = ServerFixture;

TEST_F(ServerJigsaws, RewardsAJigsawByItsTime) {
    UnlockAllScenes();
    struct {
        int seconds, pauses;
        int replyDelay;     // seconds until the reply to a resume request restarts the client's clock
        int reward, coins;  // The reward is in coins, but in the last case in energy.
        const char* what;
    } cases[] = {{20, 0, 0, 100, 100, "within the first time limit"},
                 {45, 0, 0, 50, 50, "within the second time limit"},
                 {45, 9, 0, 50, 50, "pauses must not improve the reward"},
                 {115, 30, 2, 1, 0, "slow replies must not cause a time-out"}};
    for (auto& c : cases) {
        CSEnterRequest enter;
        enter.set_sceneid(World::jigsaw);
        EXPECT_EQ(m_player.Send<SCEnterResponse>(enter).result(), 0);
        m_player.Send(CSStartRequest());
        PassTimeOnline(c.seconds);
        for (int i = 0; i < c.pauses; ++i) {
            m_player.Send(CSSuspendRequest());
            PassTimeOnline(20);
            m_player.Send(CSResumeRequest());
            PassTimeOnline(c.replyDelay);
        }
        int before = Info(m_player).coin();
        CSFinishRequest finish;
        finish.set_sceneid(World::jigsaw);
        finish.set_result(1);
        for (int claim = 0; claim < 2; ++claim)
            EXPECT_EQ(m_player.Send<SCFinishResponse>(finish).rewards(0).num(), c.reward) << c.what;
        EXPECT_EQ(Info(m_player).coin(), before + c.coins) << c.what;
    }
}

TEST_F(ServerJigsaws, RefundsTheTicketOfAnInterruptedJigsaw) {
    UnlockAllScenes();
    CSEnterRequest enter;
    enter.set_sceneid(World::jigsawWithTicket);
    CSStartRequest start;
    CSSuspendRequest pause;
    CSQuitRequest quit;
    CSFinishRequest finish;
    finish.set_sceneid(World::jigsawWithTicket);
    finish.set_result(1);
    struct {
        const char* when;
        std::vector<const google::protobuf::Message*> requests;
        int seconds, paid;  // paid: the number of tickets
    } cases[] = {{"before it started", {}, 0, 0},
                 {"in the middle", {&start}, 60, 0},
                 {"in a long pause", {&start, &pause}, 600, 0},
                 {"after the player quit", {&start, &quit}, 0, 1},
                 {"just after its time limit of 120 s", {&start}, 124, 1},
                 {"long after its time limit", {&start}, 600, 1},
                 {"when it was finished", {&start, &finish}, 0, 1},
                 {"when it was finished, and its start request arrived last", {&finish, &start}, 0, 1}};
    for (auto& c : cases) {
        Give(World::badge, 2);  // Badges are the tickets of this jigsaw.
        int before = PropCount(World::badge);
        EXPECT_EQ(m_player.Send<SCEnterResponse>(enter).result(), 0);
        for (auto* request : c.requests) m_player.Send(*request);
        PassTimeOnline(c.seconds);
        m_player.PassTime(3600);
        for (int logins = 0; logins < 2; ++logins) {
            m_player.LogIn(m_player.identity);
            EXPECT_EQ(PropCount(World::badge), before - c.paid) << c.when;
        }
        EXPECT_TRUE(m_player.Send<SCFinishResponse>(finish).result() != 0 || PropCount(World::badge) < before)
            << c.when << ": must not be finished without a ticket";
    }
}
