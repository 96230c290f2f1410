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
