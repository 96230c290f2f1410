#include <gtest/gtest.h>

#include <utility>

#include "protocol/StatusCodes.h"
#include "server/ServerFixture.h"

using namespace QuarinGame::MsgStatusCodeUtil;

using ServerLotteries = ServerFixture;

TEST_F(ServerLotteries, DrawsPrizesFromTheCurrentWheel) {
    LottoRequest request;
    request.set_costtype(COST_COIN);
    auto wheel = m_player.Send<LottoResponse>(request);
    EXPECT_EQ(wheel.items_size(), 14);
    LottoBuyRequest spin;
    spin.set_lottoid(wheel.lottoid());
    auto won = m_player.Send<LottoBuyResponse>(spin);
    EXPECT_FALSE(won.has_responsestatus());
    EXPECT_EQ(wheel.items(static_cast<int>(won.id()) - 1).propid(), won.props(0).propid());
    spin.set_lottoid(wheel.lottoid() + 1);
    EXPECT_TRUE(m_player.Send<LottoBuyResponse>(spin).has_responsestatus());
}

TEST_F(ServerLotteries, RefillsTheWheelDailyAndAfterItsSpecialPrize) {
    LottoRequest request;
    request.set_costtype(COST_COIN);
    auto wheel = m_player.Send<LottoResponse>(request);
    auto fetchedNewWheel = [&] {
        auto old = std::exchange(wheel, m_player.Send<LottoResponse>(request));
        return old.lottoid() != wheel.lottoid();
    };
    EXPECT_FALSE(fetchedNewWheel());
    m_player.PassTime(24 * 3600);
    EXPECT_TRUE(fetchedNewWheel());

    LottoBuyRequest spin;
    spin.set_lottoid(wheel.lottoid());
    for (bool isSpecial = false; !isSpecial;) {
        EXPECT_FALSE(fetchedNewWheel());
        auto won = m_player.Send<LottoBuyResponse>(spin);
        ASSERT_FALSE(won.has_responsestatus());
        isSpecial = wheel.items(static_cast<int>(won.id()) - 1).special();
    }
    EXPECT_FALSE(m_player.Send<LottoBuyResponse>(spin).has_responsestatus())
        << "must still accept the old wheel, which the player sees until the next LottoRequest";
    EXPECT_TRUE(fetchedNewWheel());
    EXPECT_FALSE(fetchedNewWheel()) << "must refill the wheel only once after its special prize";
}

TEST_F(ServerLotteries, RefuseASpinThatThePlayerCantPay) {
    for (auto [costType, refusal] : {std::pair(COST_COIN, COIN_ERROR), {COST_CASH, CASH_ERROR}}) {
        LottoRequest request;
        request.set_costtype(costType);
        auto wheel = m_player.Send<LottoResponse>(request);
        LottoBuyRequest spin;
        spin.set_lottoid(wheel.lottoid());
        auto money = [&] { return costType == COST_COIN ? Info(m_player).coin() : Info(m_player).cash(); };
        for (int spins = money() / wheel.costvalue(); spins > 0; --spins)
            ASSERT_FALSE(m_player.Send<LottoBuyResponse>(spin).has_responsestatus());
        EXPECT_EQ(money(), 0);
        EXPECT_EQ(m_player.Send<LottoBuyResponse>(spin).responsestatus().code(), refusal);
        EXPECT_EQ(money(), 0);
    }
}
