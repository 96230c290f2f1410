#include <gtest/gtest.h>

#include "protocol/StatusCodes.h"
#include "server/ServerFixture.h"

using namespace QuarinGame::MsgStatusCodeUtil;

using ServerPurchases = ServerFixture;

TEST_F(ServerPurchases, CreditsEachReceiptOnce) {
    CSGooglePayChargeRequest purchase;
    purchase.set_jsondata(R"({"orderId":"4711","productId":"purse"})");
    int before = Info(m_player).cash();
    for (int claim = 0; claim < 2; ++claim) {
        auto reply = m_player.Send<SCGooglePayChargeResponse>(purchase);
        EXPECT_FALSE(reply.has_responsestatus());
        EXPECT_EQ(reply.productid(), "purse");
        EXPECT_EQ(Info(m_player).cash(), before + 60);
    }
    TestClient other(m_server);
    other.LogIn();
    EXPECT_EQ(other.Send<SCGooglePayChargeResponse>(purchase).responsestatus().code(), GOOGLE_CHARGE_REPEAT);
    for (auto* forged :
         {"", "[]", R"({"orderId":7,"productId":"purse"})", R"({"orderId":"8","productId":"moon"})"}) {
        purchase.set_jsondata(forged);
        EXPECT_EQ(m_player.Send<SCGooglePayChargeResponse>(purchase).responsestatus().code(),
                  GOOGLE_CHARGE_TOKEN)
            << forged;
    }
}
