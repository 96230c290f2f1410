#include <gtest/gtest.h>

#include "server/ServerFixture.h"

using ServerBag = ServerFixture;

TEST_F(ServerBag, OpensOnlyGiftBoxesThatThePlayerHas) {
    CSDropReq open;
    open.set_propid(World::parcel);
    open.set_count(2);
    EXPECT_EQ(m_player.Send<SCDropResp>(open).dropinfos_size(), 0);
    Give(World::parcel, 2);
    int pizzas = PropCount(World::pizza);
    EXPECT_EQ(m_player.Send<SCDropResp>(open).dropinfos_size(), 2);
    EXPECT_EQ(PropCount(World::pizza), pizzas + 2);
    EXPECT_EQ(PropCount(World::badge), 2 * 2 * 3);  // two parcels, with two draws of three badges each
    EXPECT_EQ(PropCount(World::parcel), 0);
}
