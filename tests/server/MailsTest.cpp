#include <gtest/gtest.h>

#include "server/ServerFixture.h"

using ServerMails = ServerFixture;

// The player may be away for years, and the clock may be wrong.
TEST_F(ServerMails, KeepsAnExpiredMailUntilItsRewardIsClaimed) {
    constexpr int year = 365 * 24 * 3600;
    auto mails = [&] { return m_player.Send<SCEmailListResponse>(CSEmailListRequest()).emails(); };
    constexpr int week = 7 * 24 * 3600;
    int64_t deadline = mails()[0].deadline();
    m_player.PassTime(week);
    EXPECT_EQ(mails()[0].deadline(), deadline) << "must only be extended when the mail is about to expire";
    for (int seconds : {year, -2 * year, 2 * year}) {
        m_player.PassTime(seconds);
        ASSERT_EQ(mails().size(), 1);
        EXPECT_GT(mails()[0].deadline(), m_player.now + week * 1000ll)
            << "must stay visible during a session of several days";
    }
    CSEmailRewardRequest claim;
    claim.set_id(mails()[0].id());
    EXPECT_EQ(m_player.Send<SCEmailRewardResponse>(claim).result(), 0);
    EXPECT_EQ(mails().size(), 0);
}

TEST_F(ServerMails, RewardsEachMailOnce) {
    auto mail = m_player.Send<SCEmailListResponse>(CSEmailListRequest()).emails(0);
    int64_t prop = mail.rewards(0).propid();
    int countBefore = PropCount(prop);
    CSEmailRewardRequest claim;
    claim.set_id(mail.id());
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_EQ(m_player.Send<SCEmailRewardResponse>(claim).id(), mail.id());
    EXPECT_EQ(PropCount(prop), countBefore + mail.rewards(0).count());
    CSEmailReadRequest read;
    read.set_id(mail.id());
    EXPECT_EQ(m_player.Send(read), 0);
    constexpr int claimed = 2;
    EXPECT_EQ(m_player.Send<SCEmailListResponse>(CSEmailListRequest()).emails(0).status(), claimed);
}
