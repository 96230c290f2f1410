#include <gtest/gtest.h>

#include "protocol/StatusCodes.h"
#include "server/ServerFixture.h"

using namespace QuarinGame::MsgStatusCodeUtil;

using ServerMarket = ServerFixture;

TEST_F(ServerMarket, LimitsPurchasesInTheMarket) {
    using enum QuarinGame::EUNM_BASE_REWARD;
    for (auto money : {E_COIN, E_CASH}) AddAttribute(static_cast<int>(money), 2000);
    MarketRequest list;
    list.set_category(BLACK);
    auto offer = m_player.Send<MarketResponse>(list).marketitems(0);
    CSMarketItemRequest request;  // for the cheapest offer of a prop
    request.set_propid(offer.sellid());
    auto cheapest = m_player.Send<SCMarketItemResponse>(request).marketitems();
    EXPECT_EQ(cheapest.id(), offer.id());
    EXPECT_FALSE(cheapest.discountinfo().discounticon().empty());
    MarkeBuyRequest buy;
    EXPECT_GT(offer.id(), INT32_MAX)
        << "must exceed 32 bits, so that tests notice a client that truncates ids";
    buy.set_marketitemid(offer.id());
    buy.set_count(offer.buylimit() + 1);
    EXPECT_EQ(m_player.Send<MarkeBuyResponse>(buy).responsestatus().code(), MARKET_BUY_LIMIT);
    buy.set_count(1);
    auto before = Info(m_player);
    int countBefore = PropCount(offer.sellid());
    EXPECT_FALSE(m_player.Send<MarkeBuyResponse>(buy).has_responsestatus());
    auto after = Info(m_player);
    EXPECT_EQ(before.coin() + before.cash() - after.coin() - after.cash(),
              offer.discountinfo().discountcost());
    EXPECT_EQ(PropCount(offer.sellid()), countBefore + offer.sellcount());
    EXPECT_EQ(m_player.Send<MarketResponse>(list).marketitems(0).buylimit(), offer.buylimit() - 1);

    buy.set_count(offer.buylimit() - 1);
    EXPECT_FALSE(m_player.Send<MarkeBuyResponse>(buy).has_responsestatus());
    auto next = m_player.Send<SCMarketItemResponse>(request).marketitems();
    EXPECT_EQ(next.sellid(), offer.sellid());
    EXPECT_NE(next.buylimit(), 0) << "must not offer what is sold out";
}

TEST_F(ServerMarket, RenewsTheBlackMarketWhenTheClockIsSetBack) {
    constexpr int year = 365 * 24 * 3600;  // in seconds
    MarketRequest list;
    list.set_category(BLACK);
    m_player.PassTime(year);
    m_player.Send(list);
    m_player.PassTime(-year);
    auto next = m_player.Send<MarketResponse>(list).marketblack().nextupdatetime();
    constexpr int64_t updateMillis = 6 * 3600 * 1000;
    EXPECT_LE(next - TestClient::now, updateMillis);
}

TEST_F(ServerMarket, OffersNewDiscountsInTheBlackMarketEverySixHours) {
    using enum QuarinGame::EUNM_BASE_REWARD;
    for (auto money : {E_COIN, E_CASH}) AddAttribute(static_cast<int>(money), 1'000'000);
    MarketRequest list;
    list.set_category(BLACK);
    // Some props are offered again within a day.
    for (int renewal = 0; renewal < 8; ++renewal) {
        auto market = m_player.Send<MarketResponse>(list);
        for (auto& offer : market.marketitems()) {
            ASSERT_GT(offer.buylimit(), 0) << "must not count what the player bought before the renewal";
            auto& discount = offer.discountinfo();
            EXPECT_NEAR(offer.cost() - discount.discountcost(), offer.cost() * discount.discount() / 100.0,
                        1);
            MarkeBuyRequest buy;
            buy.set_marketitemid(offer.id());
            buy.set_count(offer.buylimit());
            EXPECT_FALSE(m_player.Send<MarkeBuyResponse>(buy).has_responsestatus());
        }
        m_player.PassTime(6 * 3600);
    }
}

// The player may still see the old price: a search doesn't update its offer, and the market's window doesn't
// show the new offers if the reply to the paid refresh was lost.
TEST_F(ServerMarket, RefusesOffersOfTheBlackMarketOnceTheyHaveEnded) {
    using enum QuarinGame::EUNM_BASE_REWARD;
    for (auto money : {E_COIN, E_CASH}) AddAttribute(static_cast<int>(money), 1'000'000);
    MarketRequest list;
    list.set_category(BLACK);
    // Some props are offered again at once, with another discount.
    for (int renewal = 0; renewal < 8; ++renewal) {
        auto ended = m_player.Send<MarketResponse>(list);
        if (renewal % 2 == 0)
            m_player.Send(MarkeFreshRequest());  // the player pays for new offers
        else
            m_player.PassTime(6 * 3600);
        for (auto& offer : ended.marketitems()) {
            MarkeBuyRequest buy;
            buy.set_marketitemid(offer.id());
            buy.set_count(1);
            EXPECT_EQ(m_player.Send<MarkeBuyResponse>(buy).responsestatus().code(), MARKET_OUT_TIME);
        }
    }
}
