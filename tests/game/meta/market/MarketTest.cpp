// The market, its shops and the cash store, with the game server: what a player pays and gets is the same on
// both sides.
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/PopUpManager.h"
#include "client/services/Purse.h"
#include "client/session/GlobalInfo.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "net/ServerClock.h"
#include "platform/Clock.h"
#include "platform/system/Services.h"
#include "support/Caller.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/ServedByHand.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;

namespace {

// Hands out receipts as it is told, also twice.
struct TestStore final : Platform::StoreService {
    void Start(const std::vector<Platform::IAPProduct>& products, Listener told) override {
        for (auto& product : products) offers.push_back({product.m_product_id, "1 \u20ac", "1", "EUR"});
        listener = std::move(told);
        listener.started("");
    }
    std::vector<Offer> Offers() const override { return offers; }
    void Buy(const std::string& product) override { listener.bought(product, receipt); }
    void Confirm(const std::string&) override { ++confirmed; }

    std::string receipt = R"({"orderId":"1","productId":"a.saltlamp.purse"})";
    std::vector<Offer> offers;
    Listener listener;
    int confirmed = 0;
};

struct Market : testing::Test {
    ClientStage stage;
    TestStore* store = new TestStore;

    Market() {
        Platform::StoreService::Use(std::unique_ptr<Platform::StoreService>(store));
        stage.ComeHome();
    }
    void Open(const std::string& window, const Platform::Value& param = {}) {
        EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
            {.UIName = window + ".prefab", .Param = param});
        stage.WaitFor(window);
        stage.Run(1);
    }
    void OpenShop() {
        stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_5");
        stage.WaitFor("UI_store_1");
        stage.Run(1);
    }
    void Buy(const std::string& window, const std::string& button) {
        stage.Tap(window, button);
        stage.Run(1);
    }
    // What the dialog says; it is agreed to.
    std::string Agree(const std::string& button = "one:btn0") {
        stage.WaitFor("UI_popup_0");
        stage.Run(0.5f);
        auto text = stage.Text("UI_popup_0", "Panel_use:content");
        stage.Tap("UI_popup_0", "Panel_use:" + button);
        stage.WaitUntilGone("UI_popup_0");
        stage.Run(1);
        return text;
    }
    // Which sounds there were meanwhile.
    static std::vector<std::string> Heard(const std::function<void()>& meanwhile) {
        using EngineCore::EngineCoreEvents::AudioEvents::PlayEffectAudio;
        std::vector<std::string> heard;
        auto hear = [&](const std::string& sound, Platform::Weak<Platform::SceneObject>) {
            heard.push_back(sound);
            return Platform::Weak<Platform::AudioSource>();
        };
        auto play = std::exchange(PlayEffectAudio, Platform::Bind(nullptr, hear));
        meanwhile();
        PlayEffectAudio = play;
        return heard;
    }
    static PlayerInfo& Player() { return *GlobalInfo::MY_PLAYER_INFO(); }
    static int32_t Owned(int64_t prop) {
        auto* owned = Player().GetBagInfosByID(prop);
        return owned ? owned->count : 0;
    }
};

}  // namespace

TEST_F(Market, SellsSeveralAtOnceForTheirPrice) {
    constexpr int64_t magnifier = 1;
    OpenShop();
    int32_t coins = Player().Coin(), owned = Owned(magnifier);
    stage.Tap("UI_store_1", "Imagenumber:btnAdd");
    stage.Tap("UI_store_1", "Imagenumber:btnAdd");
    stage.Tap("UI_store_1", "Imagenumber:btnReduce");
    EXPECT_EQ(stage.Text("UI_store_1", "btn_buy:Image:Text"), "80");
    Buy("UI_store_1", "btn_buy");
    EXPECT_TRUE(stage.Find("UI_store_1", "detail:told")->IsActive());
    EXPECT_EQ(Player().Coin(), coins - 80);
    EXPECT_EQ(Owned(magnifier), owned + 2);
    Player().SyncPlayerBag();
    stage.Run(1);
    EXPECT_EQ(Player().Coin(), coins - 80);
    EXPECT_EQ(Owned(magnifier), owned + 2) << "as the server counts";

    int32_t price = std::stoi(stage.Text("UI_store_1", "btn_buy:Image:Text"));
    Player().ChangeCoin(price - Player().Coin());
    Buy("UI_store_1", "btn_buy");
    EXPECT_GT(Owned(magnifier), owned + 2) << "his last coins are enough";
}

TEST_F(Market, HasInFrontWhatThePlayerWasSentFor) {
    constexpr int64_t tornPhotograph = 501;
    Purse::GoToMarket(tornPhotograph);
    stage.WaitFor("UI_store_1");
    stage.Run(1);
    EXPECT_EQ(stage.Text("UI_store_1", "detail:Image:title"), "Torn Photograph");
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_0");
    stage.WaitUntilGone("UI_store_1");
    OpenShop();
    EXPECT_NE(stage.Text("UI_store_1", "detail:Image:title"), "Torn Photograph") << "only once";
}

TEST_F(Market, AsksForThePriceOfAllAndStaysWhereThePlayerLooks) {
    GlobalInfo::SetEnable_Purchase(true);
    OpenShop();
    stage.Tap("UI_store_1", "Panel_prop:grid[prop_festival_hamper.png]");  // three a day
    stage.Run(1);
    auto scrolled = [&] {
        return stage.Find("UI_store_1", "Panel_prop:grid")->GetRect()->AnchoredPosition().y;
    };
    float before = scrolled();
    ASSERT_GT(before, 0);
    stage.Tap("UI_store_1", "Imagenumber:btnAdd");
    stage.Tap("UI_store_1", "Imagenumber:btnAdd");
    int32_t cash = Player().Cash();
    stage.Tap("UI_store_1", "btn_buy");
    EXPECT_EQ(Agree("two:btn1"), "Spend 30 diamonds on this?");
    EXPECT_EQ(Player().Cash(), cash - 30);
    EXPECT_EQ(stage.Text("UI_store_1", "detail:income:number"), "0");
    EXPECT_NEAR(scrolled(), before, 1);
    Buy("UI_store_1", "btn_buy");
    EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains("UI_popup_0"))) << "sold out";
}

TEST_F(Market, NoDiamondsGoUnaskedWhereThePlayerWantsToBeAsked) {
    GlobalInfo::SetEnable_Purchase(true);
    struct Way {
        const char* name;
        std::function<void()> spend;
        int32_t cash;
    };
    for (auto& way : {Way{"black market",
                          [this] {
                              OpenShop();
                              stage.Tap("UI_store_1", "btnBlackMarket");
                              stage.Run(1);
                              stage.Tap("UI_store_1", "btn_refresh");
                          },
                          10},
                      Way{"wheel",
                          [this] {
                              Open("UI_slots_1");
                              stage.Tap("UI_slots_1", "pageGroup:Toggle_cash");
                              stage.Run(1);
                              stage.Tap("UI_slots_1", "btn_play");
                          },
                          20}}) {
        SCOPED_TRACE(way.name);
        int32_t cash = Player().Cash();
        way.spend();
        stage.Run(1);
        EXPECT_EQ(Player().Cash(), cash);
        EXPECT_EQ(Agree("two:btn1"), "Spend " + std::to_string(way.cash) + " diamonds on this?");
        EXPECT_EQ(Player().Cash(), cash - way.cash);
    }
}

TEST_F(Market, RemembersHowManyAreLeftOfAnOffer) {
    OpenShop();
    const std::string notebook = "Panel_prop:grid[prop_notebook.png]", left = "detail:income:number";
    stage.Tap("UI_store_1", notebook);
    EXPECT_EQ(stage.Text("UI_store_1", left), "3");
    Buy("UI_store_1", "btn_buy");
    EXPECT_EQ(stage.Text("UI_store_1", left), "2");
    stage.Tap("UI_store_1", "Panel_prop:grid[prop_whistle.png]");
    stage.Tap("UI_store_1", notebook);
    EXPECT_EQ(stage.Text("UI_store_1", left), "2");
}

TEST_F(Market, CountsForAFingerThatStaysOnPlusAsLongAsThereIsMore) {
    OpenShop();
    stage.Tap("UI_store_1", "Panel_prop:grid[prop_notebook.png]");  // three a day
    auto heard = Heard([this] {
        stage.Press(stage.CentreOf(*stage.Find("UI_store_1", "Imagenumber:btnAdd")));
        stage.Run(3);
        stage.Release();
    });
    EXPECT_EQ(stage.Text("UI_store_1", "Imagenumber:Text"), "3");
    EXPECT_THAT(heard, testing::ElementsAre("shop_add", "shop_add"));
}

TEST_F(Market, ChangesTheBlackMarketForCash) {
    OpenShop();
    stage.Tap("UI_store_1", "btnBlackMarket");
    stage.Run(1);
    int32_t cash = Player().Cash();
    stage.Tap("UI_store_1", "btn_refresh");
    stage.Run(1);
    EXPECT_EQ(Player().Cash(), cash - 10);
    EXPECT_EQ(stage.Find("UI_store_1", "Panel_prop:grid")->ChildCount(), 1u + 6);
}

TEST_F(Market, NobodyPaysInAShopThatHasClosedMeanwhile) {
    GlobalInfo::SetEnable_Purchase(true);
    struct Way {
        std::string window, button;
    };
    for (auto& [window, button] : {Way{"UI_store_1", "btn_refresh"}, Way{"UI_store_energy", "grid[1]:btnbuy"},
                                   Way{"UI_store_coin", "grid[0]:btnbuy"}}) {
        SCOPED_TRACE(window);
        if (window == "UI_store_1") {
            OpenShop();
            stage.Tap(window, "btnBlackMarket");
            stage.Run(1);
        } else {
            Open(window);
        }
        stage.Tap(window, button);
        stage.WaitFor("UI_popup_0");
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(window + ".prefab");  // as a lost line does
        stage.WaitUntilGone("UI_popup_0");
    }
}

TEST(BlackMarket, IsNotAskedForWithoutEndWhereTheServersClockIsBehind) {
    ServedByHand stage;
    stage.Open("UI_store_1");
    stage.Tap("UI_store_1", "btnBlackMarket");
    MarketResponse overdue;
    overdue.set_category(BLACK);
    overdue.mutable_marketblack()->set_nextupdatetime(Platform::Clock::UniversalMillis() - 60'000);
    for (int i = 0; i < 5; ++i) {
        stage.Receive(overdue);
        stage.Run(1);
    }
    EXPECT_THAT(stage.asked, testing::ElementsAre("MarketRequest category: BLACK"));
    stage.Run(60);
    EXPECT_EQ(stage.asked.size(), 2u) << "it may have changed by now";
}

TEST(BlackMarket, KeepsItsHoursWhereThePlayersClockIsWrong) {
    constexpr int64_t hour = 3'600'000;
    ServedByHand stage;
    stage.Open("UI_store_1");
    stage.Tap("UI_store_1", "btnBlackMarket");
    for (int64_t wrong : {-24, 24}) {
        int64_t now = Platform::Clock::UniversalMillis() - wrong * hour;
        EngineCore::ServerClock::Heed(now);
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
        stage.Run(1);
        EXPECT_EQ(stage.Text("UI_store_1", "Panel_prop:grid[0]:price"), "72");
        EXPECT_EQ(stage.Text("UI_store_1", "Panel_down:downTime"), "01:00:01");
    }
    EXPECT_EQ(stage.asked.size(), 1u);
}

TEST_F(Market, AMealBoughtInAHurryIsEatenAtOnce) {
    constexpr int64_t hotpot = 12;
    int32_t cash = Player().Cash(), owned = Owned(hotpot);
    Open("UI_store_energy", true);
    ASSERT_EQ(owned, 0);
    Buy("UI_store_energy", "grid[1]:btnbuy");
    stage.Run(2);
    EXPECT_LT(Player().Cash(), cash);
    EXPECT_EQ(Owned(hotpot), 0);
    Player().SyncPlayerBag();
    stage.Run(1);
    EXPECT_EQ(Owned(hotpot), 0) << "as the server counts";
}

TEST_F(Market, AMealOutOfAPackCanBeEatenAtOnce) {
    auto eat = [this] { return stage.Find("UI_store_energy", "grid[0]:btnUse")->IsActive(); };
    Player().SetBagInfos({});
    Open("UI_store_energy");
    ASSERT_FALSE(eat());
    Buy("UI_store_energy", "grid[1]:btnbuy");  // five of the same
    EXPECT_TRUE(eat());
}

TEST_F(Market, NobodyWhoEatsTheLastMealBuysAnotherByATapTooMany) {
    Open("UI_store_energy");
    Buy("UI_store_energy", "grid[2]:btnbuy");
    int32_t cash = Player().Cash();
    stage.Tap("UI_store_energy", "grid[2]:btnUse");
    stage.Run(1);
    stage.Tap("UI_store_energy", "grid[2]:btnbuy");
    EXPECT_EQ(Agree("two:btn1"), "Spend 8 diamonds on this?");
    EXPECT_EQ(Player().Cash(), cash - 8);
}

TEST_F(Market, ItsThreeSmallShopsSoundAlikeWhenTheyClose) {
    for (auto* shop : {"UI_store_coin", "UI_store_energy", "UI_store_cash"}) {
        Open(shop);
        EXPECT_THAT(Heard([&] { stage.Tap(shop, "Button_close"); }), testing::ElementsAre("Close_Window"));
        stage.WaitUntilGone(shop);
    }
}

TEST_F(Market, WhoeverLacksCoinsHasThemForCashAtOnce) {
    int32_t coins = Player().Coin();
    PopUpManager::OpenGoToCoinShop();
    Agree("two:btn1");
    Buy("UI_store_coin", "grid[0]:btnbuy");
    EXPECT_EQ(Player().Coin(), coins + 200);
}

TEST_F(Market, NobodyIsSentToAStoreThatSellsNothing) {
    for (bool sells : {false, true}) {
        for (auto& offer : store->offers) offer.isAvailable = sells;
        PopUpManager::OpenGoToCashShop();
        Agree();
        auto shop = EngineCore::EngineCoreEvents::UIEvent::GetFrameEvent("UI_store_cash.prefab");
        EXPECT_EQ(shop && shop->Visible(), sells);
    }
}

TEST_F(Market, AReceiptPaysOnceHoweverOftenItIsShown) {
    int32_t cash = Player().Cash();
    Open("UI_store_cash");
    auto promisesMore = [&](const std::string& pack) {
        return stage.Find("UI_store_cash", pack + ":Image_label")->IsActive();
    };
    EXPECT_TRUE(!promisesMore("grid[0]") && promisesMore("grid[1]"));
    for (int shown = 1; shown <= 2; ++shown) {
        stage.Tap("UI_store_cash", "grid[0]:btnbuy");
        Agree();
        EXPECT_EQ(Player().Cash(), cash + 60);
        EXPECT_EQ(store->confirmed, shown);
    }
    ExpectErrorLine("the receipt can't be checked");
    store->receipt = "no receipt at all";
    stage.Tap("UI_store_cash", "grid[0]:btnbuy");
    Agree();
    EXPECT_EQ(store->confirmed, 2) << "nobody has paid out";
    EXPECT_EQ(Player().Cash(), cash + 60);
}

TEST_F(Market, AReceiptThatPaidSomebodyElseBringsNothingAndSaysSo) {
    Caller other(stage.server);
    other.LogIn();
    CSGooglePayChargeRequest theirs;
    theirs.set_jsondata(store->receipt);
    other.Ask<SCGooglePayChargeResponse>(theirs);
    int32_t cash = Player().Cash();
    Open("UI_store_cash");
    ExpectErrorLine("the receipt was used already");
    stage.Tap("UI_store_cash", "grid[0]:btnbuy");
    EXPECT_EQ(Agree(), "That receipt was paid out already, perhaps to another player.");
    EXPECT_EQ(Player().Cash(), cash);
    EXPECT_EQ(store->confirmed, 1) << "it is not shown at each start again";
}
