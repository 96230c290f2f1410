#include <gtest/gtest.h>

#include "protocol/StatusCodes.h"
#include "server/ServerFixture.h"

using namespace QuarinGame::MsgStatusCodeUtil;

using ServerProfile = ServerFixture;

// Other players' clients load the picture, so it must not be an address that a player has chosen.
TEST_F(ServerProfile, AcceptsOnlyTheHeadPicturesThatTheGameOffers) {
    for (auto& [picture, result] : {std::pair("image_player_size1_4.png", granted),
                                    {"http://127.0.0.1:19999/reboot", denied},
                                    {"", denied}}) {
        CSPlayerRenewIconReq renew;
        renew.set_newicon(picture);
        EXPECT_EQ(m_player.Send<SCPlayerRenewIconResp>(renew).result(), result) << picture;
    }
    EXPECT_EQ(Info(m_player).playericon(), "image_player_size1_4.png");
}

TEST_F(ServerProfile, ChargesForEachNewNameButTheFirst) {
    for (auto [name, price] : {std::pair("Holmes", 0), {"Holmes", 0}, {"Watson", 1}, {"Watson", 0}}) {
        int before = Info(m_player).cash();
        CSRenameRequest rename;
        rename.set_newname(name);
        EXPECT_EQ(m_player.Send<SCRenameResponse>(rename).result(), 0);
        EXPECT_EQ(before - Info(m_player).cash(), price) << name;
    }
}

// A name can have 20 UTF-16 units. An emoji has two, and a Chinese character counts as two.
TEST_F(ServerProfile, MeasuresNamesAsTheClientDoes) {
    std::string twenty = "Inspector Marmaladee";
    for (auto& [name, code] : {std::pair<std::string, int>{twenty, 0},
                               {twenty + "e", PLAER_NAME_TOO_LONG},
                               {"ééééééééééééééé", 0},
                               {"盐灯湾的海港侦探社长", 0},
                               {"盐灯湾的海港侦探社长们", PLAER_NAME_TOO_LONG},
                               {"🕵🕵🕵🕵🕵🕵🕵🕵🕵🕵", 0},
                               {"🕵🕵🕵🕵🕵🕵🕵🕵🕵🕵🕵", PLAER_NAME_TOO_LONG},
                               {" \u3000", PLAER_NAME_NULL}}) {
        TestClient player(m_server);
        player.LogIn();
        CSRenameRequest rename;
        rename.set_newname(name);
        EXPECT_EQ(player.Send<SCRenameResponse>(rename).result(), code) << name;
    }
}

// The client doesn't wait for a reply before its next request, so they can arrive out of order.
TEST_F(ServerProfile, KeepsTutorialProgressWhenRequestsArriveOutOfOrder) {
    for (auto* mask : {"7", "3"}) {
        CSPlayerGuildUpdateRequest update;
        update.set_guild(mask);
        m_player.Send(update);
    }
    EXPECT_EQ(m_player.Send<SCPlayerGuildResponse>(CSPlayerGuildRequest()).guild(), "7");
}

// The client can't log in players whose mask doesn't fit into 31 bits.
TEST_F(ServerProfile, RefusesTutorialProgressThatLocksThePlayerOut) {
    for (auto* mask : {"7", "2147483648", "9999999999", "-1", "x", ""}) {
        CSPlayerGuildUpdateRequest update;
        update.set_guild(mask);
        m_player.Send(update);
    }
    EXPECT_EQ(m_player.Send<SCPlayerGuildResponse>(CSPlayerGuildRequest()).guild(), "7");
}
