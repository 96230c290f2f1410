#include <gtest/gtest.h>

#include "server/ServerFixture.h"

using ServerSignIn = ServerFixture;

TEST_F(ServerSignIn, GivesTheDailyRewardOnce) {
    for (int day = 1; day <= 8; ++day) {
        auto today = m_player.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq());
        EXPECT_EQ(today.day(), (day - 1) % 7 + 1);  // The rewards repeat after seven days.
        EXPECT_EQ(today.status(), unclaimedToday);
        EXPECT_EQ(m_player.Send<SCPlayerCheckInResp>(CSPlayerCheckInReq()).result(), granted);
        EXPECT_EQ(m_player.Send<SCPlayerCheckInResp>(CSPlayerCheckInReq()).result(), denied);
        today = m_player.Send<SCPlayerCheckInInfoResp>(CSPlayerCheckInInfoReq());
        EXPECT_EQ(today.day(), (day - 1) % 7 + 1);
        EXPECT_EQ(today.status(), claimedToday);
        m_player.PassTime(24 * 3600);
    }
}
