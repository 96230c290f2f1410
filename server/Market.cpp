#include <algorithm>

#include "Handlers.h"
#include "Player.h"
#include "Tables.h"
#include "config/tables/PropTables.h"
#include "config/tables/ServiceTables.h"
#include "platform/system/Random.h"

namespace Server {

namespace {

// The market sells props (items for the bag) and coins. Players pay with coins, or with cash: diamonds, which
// cost real money. The category CASH sells coins, VIT food that gives energy, COMMON other props, and BLACK,
// the black market, some items of COMMON at a discount. These are chosen at random every six hours.

constexpr int64_t blackMarketMillis = 6 * 3600 * 1000;
constexpr int blackMarketItems = 6;
// How often a player can buy an item in a day. When the black market gets new items, its counts start again.
constexpr int32_t blackMarketLimit = 3, piecesPerDay = 3, boxesPerDay = 3;
constexpr int32_t unlimited = -1;
// A market item's id combines its category, prop id and count (how many it contains). Counts above 99 would
// collide with ids of the next prop: only coins have such counts, as their category has no other prop.
constexpr int64_t idsPerCategory = 10'000'000, idsPerProp = 100;
// Ids on the black market also count its renewals, as the next offers can contain the same prop at another
// price. So the server refuses an offer that has ended, even if the client still shows it.
constexpr int64_t idsPerRenewal = 100'000'000;

int32_t CashPrice(const ConfProp& prop) {
    constexpr int32_t coinsPerCash = 100;
    return std::max(1, prop.BuyPrice() / coinsPerCash);
}

MarketItemMsg MakeItem(Category category, const ConfProp& prop, int32_t count, CostType costType,
                       int32_t cost, int32_t buyLimit = unlimited) {
    MarketItemMsg item;
    // InstanceId() makes the id exceed 32 bits, so that tests notice a client that truncates it.
    item.set_id(InstanceId(category * idsPerCategory + prop.id * idsPerProp + count));
    item.set_sellid(prop.id);
    item.set_sellcount(count);
    item.set_costtype(costType);
    item.set_cost(cost);
    item.set_buylimit(buyLimit);  // ItemsFor() subtracts what the player has bought.
    item.set_maxlimit(buyLimit);
    return item;
}

// For all categories but BLACK.
std::vector<MarketItemMsg> ItemsIn(Category category) {
    std::vector<MarketItemMsg> items;
    for (auto& row : ConfProp::Array()) {
        auto& prop = *row;
        if (category == CASH && prop.discriminator == coinProp) {  // This prop stands for coins.
            // The coin shop only opens for players who can't afford new goods on the black market. So its
            // smallest lot must cost less than these, which cost 10 diamonds (BLACK_MARKET_CASH).
            for (auto [coins, cash] : {std::pair(100, 5), {1000, 45}, {2400, 108}, {6000, 270}})
                items.push_back(MakeItem(category, prop, coins, COST_CASH, cash));
        } else if (category == VIT && prop.type == EnergyProp && prop.skillId > 0) {
            for (int32_t count : {1, 5})
                items.push_back(MakeItem(category, prop, count, COST_CASH, CashPrice(prop) * count));
        } else if (category == COMMON && prop.price > 0) {  // Props without a price can't be traded.
            if (prop.type == FunctionProp)
                items.push_back(MakeItem(category, prop, 1, COST_COIN, prop.BuyPrice()));
            if (prop.type == PiecesProp)
                items.push_back(MakeItem(category, prop, 1, COST_COIN, prop.BuyPrice(), piecesPerDay));
            if (prop.type == GiftBoxProp)
                items.push_back(MakeItem(category, prop, 1, COST_CASH, CashPrice(prop), boxesPerDay));
        }
    }
    return items;
}

// Also resets the daily limits on a new day.
Market& MarketOf(Player& player) {
    auto& market = *player.state.mutable_market();
    if (IsNewDaySince(market.day())) {
        market.set_day(Today());
        market.clear_bought();
        market.set_refreshes(0);
    }
    return market;
}

int64_t BlackMarketStart() { return Now() - Now() % blackMarketMillis; }

void RenewBlackMarket(Market& market) {
    market.clear_blackmarketitems();
    market.set_blackmarketsince(BlackMarketStart());
    market.set_renewals(market.renewals() + 1);
    auto candidates = ItemsIn(COMMON);
    for (int i = 0; i < blackMarketItems && !candidates.empty(); ++i) {
        auto chosen = candidates.begin() + Platform::Random::Integer(0, static_cast<int>(candidates.size()));
        auto& item = *market.add_blackmarketitems();
        item = *chosen;
        candidates.erase(chosen);
        item.set_id(item.id() + (BLACK - COMMON) * idsPerCategory +  // the id for the category BLACK
                    market.renewals() * idsPerRenewal);
        item.set_buylimit(blackMarketLimit);
        item.set_maxlimit(blackMarketLimit);
        auto& discount = *item.mutable_discountinfo();
        discount.set_discount(10 * Platform::Random::Integer(1, 6));  // 10 to 50 per cent
        discount.set_discountcost(std::max(1, item.cost() * (100 - discount.discount()) / 100));
        discount.set_discounticon("discount.png");
        discount.set_discountstart(market.blackmarketsince());
        discount.set_discountend(market.blackmarketsince() + blackMarketMillis);
    }
}

// The items with the limits that remain for this player.
std::vector<MarketItemMsg> ItemsFor(Player& player, Category category) {
    auto& market = MarketOf(player);
    std::vector<MarketItemMsg> items;
    if (category == BLACK) {
        if (market.blackmarketsince() != BlackMarketStart()) RenewBlackMarket(market);
        items.assign(market.blackmarketitems().begin(), market.blackmarketitems().end());
    } else {
        items = ItemsIn(category);
    }
    for (auto& item : items) {
        auto bought = market.bought().find(item.id());
        if (item.buylimit() != unlimited && bought != market.bought().end())
            item.set_buylimit(std::max(0, item.buylimit() - bought->second));
    }
    return items;
}

int32_t RefreshPrice() { return ValueOf(ServiceSetting::BLACK_MARKET_CASH); }  // in cash, for new items

void WriteBlackMarket(const Market& market, MarketBlack& black) {
    black.set_id(1);
    black.set_lastupdatetime(market.blackmarketsince());
    black.set_nextupdatetime(market.blackmarketsince() + blackMarketMillis);
    black.set_freshcost(RefreshPrice());
    black.set_freshlimit(ValueOf(ServiceSetting::BLACK_MARKET_REFRESHES) - market.refreshes());
}

void List(Player& player, const MarketRequest& request, MarketResponse& reply) {
    auto items = ItemsFor(player, request.category());
    reply.mutable_marketitems()->Add(items.begin(), items.end());
    reply.set_category(request.category());
    if (request.category() == BLACK) WriteBlackMarket(player.state.market(), *reply.mutable_marketblack());
}

void Buy(Player& player, const MarkeBuyRequest& request, MarkeBuyResponse& reply) {
    for (auto category : {CASH, VIT, COMMON, BLACK})
        for (auto& item : ItemsFor(player, category)) {
            if (item.id() != request.marketitemid()) continue;
            Demand(request.count() > 0, NotAllowed);
            Demand(item.buylimit() == unlimited || request.count() <= item.buylimit(), MARKET_BUY_LIMIT);
            auto& discount = item.discountinfo();
            bool isDiscounted =
                discount.discount() && discount.discountstart() <= Now() && Now() <= discount.discountend();
            int32_t cost = isDiscounted ? discount.discountcost() : item.cost();
            player.Pay((item.costtype() == COST_COIN ? Goods{.coin = cost} : Goods{.cash = cost}) *
                       request.count());
            Goods lot = category == CASH ? Goods{.coin = item.sellcount()}
                                         : Goods{.props = {{item.sellid(), item.sellcount()}}};
            player.Gain(lot * request.count());
            if (item.buylimit() != unlimited)
                (*MarketOf(player).mutable_bought())[item.id()] += request.count();
            reply.mutable_props()->set_propid(item.sellid());
            reply.mutable_props()->set_count(item.sellcount() * request.count());
            return;
        }
    throw Refusal{MARKET_OUT_TIME};  // The item isn't offered any more.
}

void FindOffer(Player& player, const CSMarketItemRequest& request, SCMarketItemResponse& reply) {
    for (auto category : {BLACK, COMMON, VIT})  // The black market comes first, as it has discounts.
        for (auto& item : ItemsFor(player, category))
            if (item.sellid() == request.propid() && item.buylimit() != 0) {
                *reply.mutable_marketitems() = item;
                return;
            }
    throw Refusal{MARKET_OUT_TIME};
}

// Replaces the items of the black market before their time is over.
void Refresh(Player& player, const MarkeFreshRequest&, MarkeFreshResponse& reply) {
    auto& market = MarketOf(player);
    Demand(market.refreshes() < ValueOf(ServiceSetting::BLACK_MARKET_REFRESHES), MARKET_BLACK_LIMIT);
    player.Pay({.cash = RefreshPrice()});
    market.set_refreshes(market.refreshes() + 1);
    RenewBlackMarket(market);
    *reply.mutable_marketitems() = market.blackmarketitems();
    WriteBlackMarket(market, *reply.mutable_marketblack());
    reply.mutable_playerbaseinfo()->set_coin(player.state.coin());
    reply.mutable_playerbaseinfo()->set_cash(player.state.cash());
}

const Handlers registration{List, Buy, FindOffer, Refresh};

}  // namespace

}  // namespace Server
