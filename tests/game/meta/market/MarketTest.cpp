// Tests the market, the coin and energy shops and the cash store, mostly with a real game server. Coins and
// cash are the currencies of the game; its texts call cash "diamonds". Only the cash store takes real money.
// Offers are sold in lots of one or more identical props.
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/LocalizeModule.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/PropTables.h"
#include "config/tables/ServiceTables.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "net/ServerClock.h"
#include "platform/Clock.h"
#include "platform/system/Services.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/ManualServerStage.h"
#include "support/TestClient.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;

namespace {

// Windows, and the tab of the main screen that opens the market.
const std::string mainScreen = "UI_mainpanel_1", marketTab = "Panel_down:grid:Toggle_5",
                  market = "UI_store_1", energyShop = "UI_store_energy", coinShop = "UI_store_coin",
                  cashStore = "UI_store_cash", dialog = "UI_popup_0";
// Offers of the market that each player can buy three times a day. The brackets select the cell with this
// picture.
const std::string notebook = "Panel_prop:grid[prop_notebook.png]",
                  hamper = "Panel_prop:grid[prop_festival_hamper.png]";
// The text that tells how many lots of the selected offer the player can still buy today.
const std::string remainingLots = "detail:income:number";

// The store that takes real money. Returns the same receipt for each purchase.
struct TestStore final : Platform::StoreService {
    void Start(const std::vector<Platform::IAPProduct>& products, Listener callbacks) override {
        for (auto& product : products)
            offers.push_back(
                {.id = product.m_product_id, .price = "1 \u20ac", .amount = "1", .currency = "EUR"});
        listener = std::move(callbacks);
        listener.started(/*error=*/"");
    }
    std::vector<Offer> Offers() const override { return offers; }
    void Buy(const std::string& product) override { listener.bought(product, receipt); }
    // The client calls this when the server has handled the receipt. Until then, a store delivers it again.
    void Confirm(const std::string&) override { ++confirmed; }

    std::string receipt = R"({"orderId":"1","productId":"a.saltlamp.purse"})";
    std::vector<Offer> offers;
    Listener listener;
    int confirmed = 0;  // number of calls of Confirm()
};

struct Market : testing::Test {
    ClientStage stage;
    TestStore* store = new TestStore;  // owned by StoreService

    Market() {
        Platform::StoreService::Use(std::unique_ptr<Platform::StoreService>(store));
        stage.EnterCityAndCollectReward();
    }
    void Open(const std::string& window, const Platform::Value& param = {}) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = window + ".prefab", .Param = param});
        stage.WaitFor(window);
        stage.WaitSeconds(1);
    }
    void OpenMarket() {
        stage.Tap(mainScreen, marketTab);
        stage.WaitFor(market);
        stage.WaitSeconds(1);
    }
    // Expects that the purchase succeeds.
    void Buy(const std::string& window, const std::string& button) {
        stage.Tap(window, button);
        EXPECT_EQ(AnswerDialog(), LocalizeModule::GetString("shop_rmb_ok"));
    }
    // Waits for a dialog and presses one of its buttons. Returns the dialog's text. A dialog has one button
    // ("one:btn0") or two ("two:btn0" and "two:btn1").
    std::string AnswerDialog(const std::string& button = "one:btn0") {
        stage.WaitFor(dialog);
        stage.WaitSeconds(0.5f);
        auto text = stage.Text(dialog, "Panel_use:content");
        stage.Tap(dialog, "Panel_use:" + button);
        stage.WaitUntilGone(dialog);
        stage.WaitSeconds(1);
        return text;
    }
    // Runs the action and returns the names of the sounds that the client has played meanwhile.
    static std::vector<std::string> SoundsDuring(const std::function<void()>& action) {
        using EngineCore::EngineCoreEvents::AudioEvents::PlayEffectAudio;
        std::vector<std::string> sounds;
        auto record = [&](const std::string& sound, Platform::Weak<Platform::SceneObject>) {
            sounds.push_back(sound);
            return Platform::Weak<Platform::AudioSource>();
        };
        auto play = std::exchange(PlayEffectAudio, Platform::Bind(record));
        action();
        PlayEffectAudio = play;
        return sounds;
    }
    static PlayerInfo& Player() { return *GlobalInfo::MY_PLAYER_INFO(); }
    static int32_t Owned(int64_t prop) {
        auto* owned = Player().GetBagInfosByID(prop);
        return owned ? owned->count : 0;
    }
};

}  // namespace

constexpr int64_t magnifier = 1;  // the first offer, which is selected when the market opens

TEST_F(Market, ChargesForEachLot) {
    OpenMarket();
    const int32_t priceOfTwo = 2 * ConfProp::Get(magnifier)->BuyPrice();
    int32_t coins = Player().Coin(), owned = Owned(magnifier);
    stage.Tap(market, "Imagenumber:btnAdd");
    stage.Tap(market, "Imagenumber:btnAdd");
    stage.Tap(market, "Imagenumber:btnReduce");  // from three lots to two
    EXPECT_EQ(stage.Text(market, "btn_buy:Image:Text"), std::to_string(priceOfTwo));
    Buy(market, "btn_buy");
    EXPECT_EQ(Player().Coin(), coins - priceOfTwo);
    EXPECT_EQ(Owned(magnifier), owned + 2);
    Player().SyncPlayerBag();
    stage.WaitSeconds(1);
    EXPECT_EQ(Player().Coin(), coins - priceOfTwo);
    EXPECT_EQ(Owned(magnifier), owned + 2) << "the bag on the server must be the same";
}

// The client compares the balance with the price of one lot, the server with the price of all lots.
TEST_F(Market, TheClientOnlyRefusesIfTheBalanceIsTooLowForOneLot) {
    OpenMarket();
    stage.Tap(market, "Imagenumber:btnAdd");                     // two lots
    const int32_t price = ConfProp::Get(magnifier)->BuyPrice();  // for one lot
    // Changes the balance only in the client. On the server the player has enough for two lots.
    Player().ChangeCoin(price - Player().Coin());
    Buy(market, "btn_buy");
    Player().ChangeCoin(price - 1 - Player().Coin());
    stage.Tap(market, "btn_buy");
    EXPECT_EQ(AnswerDialog(), LocalizeModule::GetString("shop_no_coin_tips_1"));
}

TEST_F(Market, AsksBeforeItTakesCashIfThePlayerWantsThat) {
    GlobalInfo::SetEnable_Purchase(true);  // the player's setting to confirm purchases with cash
    OpenMarket();
    stage.Tap(market, hamper);
    stage.WaitSeconds(1);
    const int32_t price = stage.Number(market, "btn_buy:Image:Text");  // for one lot
    stage.Tap(market, "Imagenumber:btnAdd");
    stage.Tap(market, "Imagenumber:btnAdd");
    int32_t cash = Player().Cash();
    stage.Tap(market, "btn_buy");
    const std::string yes = "two:btn0", no = "two:btn1";
    EXPECT_EQ(AnswerDialog(no), LocalizeModule::GetString("shop_now_buying"));
    EXPECT_EQ(Player().Cash(), cash);
    stage.Tap(market, "btn_buy");
    // AnswerDialog() would wait until no dialog is open, but the next one follows at once.
    stage.WaitFor(dialog);
    stage.WaitSeconds(0.5f);
    stage.Tap(dialog, "Panel_use:" + yes);
    EXPECT_EQ(AnswerDialog(), LocalizeModule::GetString("shop_rmb_ok"));
    EXPECT_EQ(Player().Cash(), cash - 3 * price);
}

TEST_F(Market, BuyingSoundsLikeCoinsAndThenLikeTheCurrency) {
    OpenMarket();
    auto buy = [this] { Buy(market, "btn_buy"); };
    EXPECT_THAT(SoundsDuring(buy), testing::IsSupersetOf({"shop_buycoin", "shop_buycoin"}));
    stage.Tap(market, hamper);  // costs diamonds
    EXPECT_THAT(SoundsDuring(buy), testing::IsSupersetOf({"shop_buycoin", "shop_buycash"}));
}

TEST_F(Market, TellsThePlayerThatAnOfferIsSoldOut) {
    const std::string photograph = "Panel_prop:grid[prop_torn_photo.png]";  // at the end of the list
    OpenMarket();
    for (int i = 0; i < 3; ++i) {
        stage.Tap(market, photograph);
        Buy(market, "btn_buy");
    }
    EXPECT_TRUE(stage.CanTap(market, photograph)) << "the new list must keep the selected offer in view";
    EXPECT_EQ(stage.Text(market, remainingLots), "0");
    int32_t coins = Player().Coin();
    stage.Tap(market, "btn_buy");
    EXPECT_EQ(AnswerDialog(), LocalizeModule::GetString("shop_rmb_no"));
    EXPECT_EQ(Player().Coin(), coins);
}

TEST_F(Market, KeepsTheRemainingLimitOfAnOffer) {
    OpenMarket();
    stage.Tap(market, notebook);
    EXPECT_EQ(stage.Text(market, remainingLots), "3");
    Buy(market, "btn_buy");
    EXPECT_EQ(stage.Text(market, remainingLots), "2");
    stage.Tap(market, "Panel_prop:grid[prop_whistle.png]");  // another offer
    stage.Tap(market, notebook);
    EXPECT_EQ(stage.Text(market, remainingLots), "2");
}

TEST_F(Market, HoldingPlusCountsUpToTheLimit) {
    OpenMarket();
    stage.Tap(market, notebook);
    auto sounds = SoundsDuring([this] {
        stage.Press(stage.CentreOf(*stage.Find(market, "Imagenumber:btnAdd")));
        stage.WaitSeconds(3);
        stage.Release();
    });
    EXPECT_EQ(stage.Text(market, "Imagenumber:Text"), "3");
    EXPECT_THAT(sounds, testing::ElementsAre("shop_add", "shop_add"))
        << "one sound for each step from 1 to 3";
}

TEST_F(Market, RefreshesTheBlackMarketForCash) {
    GlobalInfo::SetEnable_Purchase(true);  // must not matter: a refresh needs no confirmation
    OpenMarket();
    stage.Tap(market, "btnBlackMarket");
    stage.WaitSeconds(1);
    int32_t cash = Player().Cash();
    stage.Tap(market, "btn_refresh");
    stage.WaitSeconds(1);
    EXPECT_EQ(Player().Cash(), cash - ValueOf(ServiceSetting::BLACK_MARKET_CASH));
    EXPECT_EQ(stage.Find(market, "Panel_prop:grid")->ChildCount(), 1u + 6) << "a template and six offers";
}

TEST_F(Market, ClosingAShopAlsoClosesTheDialogThatConfirmsAPurchase) {
    GlobalInfo::SetEnable_Purchase(true);  // shows the dialog before each purchase with cash
    for (auto& [shop, button] :
         {std::pair(energyShop, "grid[1]:btnbuy"), std::pair(coinShop, "grid[0]:btnbuy")}) {
        SCOPED_TRACE(shop);
        Open(shop);
        stage.Tap(shop, button);
        stage.WaitFor(dialog);
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(shop + ".prefab");  // as after a lost connection
        stage.WaitUntilGone(dialog);
    }
}

// The BlackMarket tests need no game server: they send its replies themselves.
TEST(BlackMarket, RequestsOffersAgainOneMinuteAfterReceivingOutdatedOnes) {
    ManualServerStage stage;
    stage.Open(market);
    stage.Tap(market, "btnBlackMarket");
    MarketResponse outdated;
    outdated.set_category(BLACK);
    outdated.mutable_marketblack()->set_nextupdatetime(Platform::Clock::UniversalMillis() - 60'000);
    for (int i = 0; i < 5; ++i) {
        stage.Receive(outdated);
        stage.WaitSeconds(1);
    }
    EXPECT_THAT(stage.requests, testing::ElementsAre("MarketRequest category: BLACK"))
        << "outdated offers must not cause requests at once; this one is from opening the page";
    stage.WaitSeconds(60);
    EXPECT_EQ(stage.requests.size(), 2u);
}

// Discounts and the countdown are right although the clock of the player's computer is a day fast or slow.
TEST(BlackMarket, UsesTheServersTime) {
    constexpr int64_t hour = 3'600'000;
    ManualServerStage stage;
    stage.Open(market);
    stage.Tap(market, "btnBlackMarket");
    for (int64_t hoursFast : {-24, 24}) {
        int64_t now = Platform::Clock::UniversalMillis() - hoursFast * hour;
        EngineCore::ServerClock::Synchronize(now);
        MarketResponse list;
        list.set_category(BLACK);
        list.mutable_marketblack()->set_nextupdatetime(now + hour);
        auto& offer = *list.add_marketitems();
        offer.set_sellid(1);
        offer.set_cost(80);
        auto& discount = *offer.mutable_discountinfo();
        discount.set_discount(10);
        discount.set_discountcost(72);
        discount.set_discountstart(now - hour);
        discount.set_discountend(now + hour);
        stage.Receive(list);
        stage.WaitSeconds(1);
        EXPECT_EQ(stage.Text(market, "Panel_prop:grid[0]:price"), "72");
        // The countdown ends 2 s after the announced time, and 1 s of it is over.
        EXPECT_EQ(stage.Text(market, "Panel_down:downTime"), "01:00:01");
    }
    EXPECT_EQ(stage.requests.size(), 1u) << "only the request from opening the page: no offers are outdated";
}

// The client requests the offers again after each purchase.
TEST(BlackMarket, NewListsKeepTheSelection) {
    ManualServerStage stage;
    stage.Open(market);
    stage.Tap(market, "btnBlackMarket");
    MarketResponse list;
    list.set_category(BLACK);
    for (int id : {1, 2, 3}) {
        auto& offer = *list.add_marketitems();
        offer.set_id(id);
        offer.set_sellid(id);
    }
    auto selected = [&] { return stage.Text(market, "detail:Image:title"); };
    stage.Receive(list);
    stage.WaitSeconds(1);
    auto first = selected();
    stage.Tap(market, "Panel_prop:grid[1]");
    auto second = selected();
    EXPECT_NE(second, first);
    stage.Receive(list);
    EXPECT_EQ(selected(), second);
    list.mutable_marketitems()->DeleteSubrange(1, 1);
    stage.Receive(list);
    EXPECT_EQ(selected(), first) << "the selected offer is gone";
}

// New offers arrive at fixed times, and after the player has paid for them. The player may be about to buy an
// earlier one.
TEST(BlackMarket, IgnoresTapsForAnOfferThatHasJustBeenReplaced) {
    ManualServerStage stage;
    PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(GlobalInfo::MY_PLAYER_ID = 7));
    stage.Open(market);
    stage.Tap(market, "btnBlackMarket");
    MarketResponse list;
    list.set_category(BLACK);
    auto& offer = *list.add_marketitems();
    offer.set_id(1);
    offer.set_sellid(1);
    stage.Receive(list);
    auto buyButton = stage.CentreOf(*stage.Find(market, "btn_buy"));
    for (bool isPaid : {false, true}) {
        SCOPED_TRACE(isPaid);
        stage.WaitSeconds(1);
        stage.requests.clear();
        stage.Press(buyButton);
        offer.set_id(offer.id() + 1);
        if (isPaid) {
            MarkeFreshResponse reply;
            *reply.mutable_marketitems() = list.marketitems();
            stage.Receive(reply);
        } else {
            stage.Receive(list);
        }
        stage.Release();
        stage.TapAt(buyButton);
        EXPECT_THAT(stage.requests, testing::IsEmpty()) << "must not buy the new offer";
        stage.Tap(market, "btn_buy");
        EXPECT_EQ(stage.requests.size(), 1u);
    }
}

TEST(BlackMarket, ALongListEndsAboveTheCountdown) {
    ManualServerStage stage;
    stage.Open(market);
    auto heightOfList = [&] { return stage.Find(market, "Panel_prop")->GetRect()->Size().y; };
    float usualHeight = heightOfList();
    stage.Tap(market, "btnBlackMarket");
    MarketResponse list;
    list.set_category(BLACK);
    for (int i = 0; i < 20; ++i) list.add_marketitems()->set_sellid(1);
    stage.Receive(list);
    stage.WaitSeconds(1);
    constexpr size_t bottomLeft = 0, topLeft = 1;
    float countdownTop = stage.Find(market, "downTime")->GetRect()->WorldCorners()[topLeft].y;
    for (auto* part : {"Panel_prop", "Scrollbar"})
        EXPECT_GE(stage.Find(market, part)->GetRect()->WorldCorners()[bottomLeft].y, countdownTop) << part;
    stage.Tap(market, "btnProp");
    EXPECT_EQ(heightOfList(), usualHeight);
}

// Meals give energy. Players who lack energy for a search get the energy shop in fast-buy mode: it leaves out
// packs of several meals, and uses each meal at once.
TEST_F(Market, UsesAMealAtOnceInFastBuyMode) {
    constexpr int64_t hotpot = 12;
    int32_t cash = Player().Cash();
    ASSERT_EQ(Owned(hotpot), 0);
    Open(energyShop, /*isFastBuy=*/true);
    Buy(energyShop, "grid[1]:btnbuy");  // the hotpot, the second single meal
    stage.WaitSeconds(2);
    EXPECT_LT(Player().Cash(), cash);
    EXPECT_EQ(Owned(hotpot), 0);
    Player().SyncPlayerBag();
    stage.WaitSeconds(1);
    EXPECT_EQ(Owned(hotpot), 0) << "the bag on the server must be the same";
}

TEST_F(Market, OffersToUseMealsThatWereBoughtInAPack) {
    // The first offer is a single pizza, the second a pack of five.
    auto canUsePizza = [this] { return stage.Find(energyShop, "grid[0]:btnUse")->IsActive(); };
    Player().SetBagInfos({});
    Open(energyShop);
    ASSERT_FALSE(canUsePizza());
    Buy(energyShop, "grid[1]:btnbuy");
    EXPECT_TRUE(canUsePizza());
}

// After the last meal was used, the buy button replaces the use button at the same position.
TEST_F(Market, ASecondTapOnTheLastMealBuysNothing) {
    Open(energyShop);
    Buy(energyShop, "grid[2]:btnbuy");  // one meal
    int32_t cash = Player().Cash();
    auto useButton = stage.CentreOf(*stage.Find(energyShop, "grid[2]:btnUse"));
    stage.TapAt(useButton);
    stage.WaitSeconds(1);
    ASSERT_FALSE(stage.Find(energyShop, "grid[2]:btnUse")->IsActive());
    stage.TapAt(useButton);
    stage.WaitSeconds(1);
    EXPECT_EQ(Player().Cash(), cash);
}

TEST_F(Market, TheEnergyShopKeepsItsFastBuyModeIfItIsOpenedWithoutAParameter) {
    auto countOffers = [this] {
        return stage.Find(energyShop, "Panel_prop:grid")->ChildCount() - 1;  // the first child is a template
    };
    Open(energyShop);
    auto all = countOffers(), singleMeals = all / 2;  // fast-buy mode leaves out the packs of five
    for (auto& [param, expected] : {std::pair(Platform::Value(true), singleMeals),
                                    {Platform::Value(), singleMeals},
                                    {Platform::Value(false), all}}) {
        stage.Tap(energyShop, "Button_close");
        stage.WaitUntilGone(energyShop);
        Open(energyShop, param);
        EXPECT_EQ(countOffers(), expected);
    }
}

TEST_F(Market, SmallShopsPlayTheClosingSound) {
    for (auto& shop : {coinShop, energyShop, cashStore}) {
        Open(shop);
        EXPECT_THAT(SoundsDuring([&] { stage.Tap(shop, "Button_close"); }),
                    testing::ElementsAre("Close_Window"));
        stage.WaitUntilGone(shop);
    }
}

TEST_F(Market, LeadsPlayersWhoLackSomethingToAShop) {
    struct Case {
        void (*openDialog)();
        const char* button;
        std::string shop;
    };
    // The first dialog says that the player lacks cash, but leads to the coin shop.
    for (auto& [openDialog, button, shop] : {Case{PopUpManager::OpenCashBuyError, "two:btn1", coinShop},
                                             {PopUpManager::OpenGoToCashShop, "one:btn0", cashStore},
                                             {PopUpManager::OpenGoToVitShop, "one:btn0", energyShop}}) {
        openDialog();
        AnswerDialog(button);
        stage.WaitFor(shop);
        stage.WaitSeconds(1);
        if (shop == coinShop) {
            int32_t coins = Player().Coin();
            EXPECT_EQ(stage.Text(shop, "grid[0]:count"), "x100");
            Buy(shop, "grid[0]:btnbuy");
            EXPECT_EQ(Player().Coin(), coins + 100);
        }
        stage.Tap(shop, "Button_close");
        stage.WaitUntilGone(shop);
    }
    PopUpManager::OpenGoToCoinShop();  // despite its name, this dialog only tells how to earn coins
    AnswerDialog();
    EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains(testing::StartsWith("UI_store"))));
}

TEST_F(Market, DoesNotLeadToACashStoreThatSellsNothing) {
    for (auto& offer : store->offers) offer.isAvailable = false;
    PopUpManager::OpenGoToCashShop();
    EXPECT_EQ(AnswerDialog(), LocalizeModule::GetString("shop_no_store_tips"));
    EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains(cashStore)));
}

TEST_F(Market, GivesCashOnceForEachReceipt) {
    int32_t cash = Player().Cash();
    Open(cashStore);
    for (int purchase : {1, 2}) {  // both times, the store returns the same receipt
        stage.Tap(cashStore, "grid[0]:btnbuy");
        AnswerDialog();
        EXPECT_EQ(Player().Cash(), cash + 60) << "only the first purchase adds cash";
        EXPECT_EQ(store->confirmed, purchase);
    }
    ExpectErrorLine("the receipt can't be checked");
    store->receipt = "no receipt at all";
    stage.Tap(cashStore, "grid[0]:btnbuy");
    AnswerDialog();
    EXPECT_EQ(store->confirmed, 2) << "a purchase with an invalid receipt must stay unconfirmed";
    EXPECT_EQ(Player().Cash(), cash + 60);
}

TEST_F(Market, GivesCashAfterTheNextLoginIfTheSessionHasEnded) {
    int32_t cash = Player().Cash();
    Open(cashStore);
    ASSERT_TRUE(stage.server.LogInElsewhere());
    stage.Tap(cashStore, "grid[0]:btnbuy");  // The player pays, but the server refuses the receipt.
    AnswerDialog();                          // leads to the login
    stage.EnterCity();
    AnswerDialog();
    EXPECT_EQ(Player().Cash(), cash + 60);
    EXPECT_EQ(store->confirmed, 1);
}

TEST_F(Market, TheCashStoreShowsTheBonusOfAnOffer) {
    Open(cashStore);
    EXPECT_FALSE(stage.Find(cashStore, "grid[0]:Image_label")->IsActive());
    EXPECT_TRUE(stage.Find(cashStore, "grid[1]:Image_label")->IsActive());
    EXPECT_EQ(stage.Text(cashStore, "grid[1]:Image_label"), "-9.1%") << "30 of the 330 diamonds are free";
}

TEST_F(Market, RefusesAReceiptThatPaidAnotherPlayer) {
    // Another player gets the cash for the receipt that the store will return.
    TestClient otherPlayer(stage.server);
    otherPlayer.LogIn();
    CSGooglePayChargeRequest payment;
    payment.set_jsondata(store->receipt);
    otherPlayer.Send<SCGooglePayChargeResponse>(payment);
    int32_t cash = Player().Cash();
    Open(cashStore);
    ExpectErrorLine("the receipt was used already");
    stage.Tap(cashStore, "grid[0]:btnbuy");
    EXPECT_EQ(AnswerDialog(), LocalizeModule::GetString("msg.43"));
    EXPECT_EQ(Player().Cash(), cash);
    EXPECT_EQ(store->confirmed, 1) << "otherwise the store would deliver the receipt again";
}
