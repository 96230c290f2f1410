#include <gtest/gtest.h>

#include "server/ServerFixture.h"

using ServerComics = ServerFixture;

TEST_F(ServerComics, RewardsEachComicOnce) {
    UnlockAllScenes();
    int before = Info(m_player).coin();
    for (int coins : {60, 0}) {  // for the first and the second visit
        CSCartoonEnterRequest enter;
        enter.set_sceneid(World::comic);
        m_player.Send(enter);
        for (int claim = 0; claim < 2; ++claim)  // as if the first reply was lost
            EXPECT_EQ(m_player.Send<SCCartoonRewardReqsponse>(CSCartoonRewardRequest()).coin(), coins);
        EXPECT_EQ(Info(m_player).coin(), before + 60);
    }
}
