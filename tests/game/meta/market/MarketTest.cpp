// Tests the market, the coin and energy shops and the cash store with a real game server.
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "net/ServerClock.h"
#include "platform/Clock.h"
#include "platform/system/Services.h"
#include "support/Caller.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/ManualServerStage.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;

namespace {

// Returns the same receipt for each purchase.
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
        EXPECT_EQ(AnswerDialog(), "It is yours.");
    }
    // Presses a button of the dialog. Returns the dialog's text.
    std::string AnswerDialog(const std::string& button = "one:btn0") {
        stage.WaitFor("UI_popup_0");
        stage.Run(0.5f);
        auto text = stage.Text("UI_popup_0", "Panel_use:content");
        stage.Tap("UI_popup_0", "Panel_use:" + button);
        stage.WaitUntilGone("UI_popup_0");
        stage.Run(1);
        return text;
    }
    // Returns the sounds that are played during the action.
    static std::vector<std::string> Heard(const std::function<void()>& action) {
        using EngineCore::EngineCoreEvents::AudioEvents::PlayEffectAudio;
        std::vector<std::string> heard;
        auto hear = [&](const std::string& sound, Platform::Weak<Platform::SceneObject>) {
            heard.push_back(sound);
            return Platform::Weak<Platform::AudioSource>();
        };
        auto play = std::exchange(PlayEffectAudio, Platform::Bind(nullptr, hear));
        action();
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

TEST_F(Market, ChargesForEachLot) {
    constexpr int64_t magnifier = 1;
    OpenShop();
    int32_t coins = Player().Coin(), owned = Owned(magnifier);
    stage.Tap("UI_store_1", "Imagenumber:btnAdd");
    stage.Tap("UI_store_1", "Imagenumber:btnAdd");
    stage.Tap("UI_store_1", "Imagenumber:btnReduce");
    EXPECT_EQ(stage.Text("UI_store_1", "btn_buy:Image:Text"), "80");
    Buy("UI_store_1", "btn_buy");
    EXPECT_EQ(Player().Coin(), coins - 80);
    EXPECT_EQ(Owned(magnifier), owned + 2);
    Player().SyncPlayerBag();
    stage.Run(1);
    EXPECT_EQ(Player().Coin(), coins - 80);
    EXPECT_EQ(Owned(magnifier), owned + 2) << "the server agrees";
}

TEST_F(Market, ComparesTheBalanceWithThePriceOfOneLot) {
    OpenShop();
    stage.Tap("UI_store_1", "Imagenumber:btnAdd");
    Player().ChangeCoin(40 - Player().Coin());  // the price of one lot; the server knows of more coins
    Buy("UI_store_1", "btn_buy");
    Player().ChangeCoin(39 - Player().Coin());
    stage.Tap("UI_store_1", "btn_buy");
    EXPECT_EQ(AnswerDialog(), "You are short of coins. Solve a case, or sell something.");
}

TEST_F(Market, ConfirmsCashPurchasesIfSwitchedOn) {
    GlobalInfo::SetEnable_Purchase(true);
    OpenShop();
    stage.Tap("UI_store_1", "Panel_prop:grid[prop_festival_hamper.png]");  // three a day
    stage.Run(1);
    stage.Tap("UI_store_1", "Imagenumber:btnAdd");
    stage.Tap("UI_store_1", "Imagenumber:btnAdd");
    int32_t cash = Player().Cash();
    stage.Tap("UI_store_1", "btn_buy");
    EXPECT_EQ(AnswerDialog("two:btn1"), "Pay for this with diamonds?");
    EXPECT_EQ(Player().Cash(), cash);
    stage.Tap("UI_store_1", "btn_buy");
    stage.WaitFor("UI_popup_0");
    stage.Run(0.5f);
    stage.Tap("UI_popup_0", "Panel_use:two:btn0");
    EXPECT_EQ(AnswerDialog(), "It is yours.");
    EXPECT_EQ(Player().Cash(), cash - 30);
}

TEST_F(Market, ReportsThatTheServerRefusesASoldOutOffer) {
    OpenShop();
    const std::string notebook = "Panel_prop:grid[prop_notebook.png]";  // three a day
    for (int i = 0; i < 3; ++i) {
        stage.Tap("UI_store_1", notebook);
        Buy("UI_store_1", "btn_buy");
    }
    stage.Tap("UI_store_1", notebook);
    EXPECT_EQ(stage.Text("UI_store_1", "detail:income:number"), "0");
    int32_t coins = Player().Coin();
    stage.Tap("UI_store_1", "btn_buy");
    EXPECT_EQ(AnswerDialog(), "No Sale");
    EXPECT_EQ(Player().Coin(), coins);
}

TEST_F(Market, KeepsTheRemainingLimitOfAnOffer) {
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

TEST_F(Market, HoldingPlusCountsUpToTheLimit) {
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

TEST_F(Market, RefreshesTheBlackMarketForCash) {
    GlobalInfo::SetEnable_Purchase(true);  // doesn't apply to refreshing
    OpenShop();
    stage.Tap("UI_store_1", "btnBlackMarket");
    stage.Run(1);
    int32_t cash = Player().Cash();
    stage.Tap("UI_store_1", "btn_refresh");
    stage.Run(1);
    EXPECT_EQ(Player().Cash(), cash - 10);
    EXPECT_EQ(stage.Find("UI_store_1", "Panel_prop:grid")->ChildCount(), 1u + 6);
}

TEST_F(Market, ClosingAShopAlsoClosesItsQuestion) {
    GlobalInfo::SetEnable_Purchase(true);
    struct Way {
        std::string window, button;
    };
    for (auto& [window, button] :
         {Way{"UI_store_energy", "grid[1]:btnbuy"}, Way{"UI_store_coin", "grid[0]:btnbuy"}}) {
        SCOPED_TRACE(window);
        Open(window);
        stage.Tap(window, button);
        stage.WaitFor("UI_popup_0");
        EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(window + ".prefab");  // as a lost connection does
        stage.WaitUntilGone("UI_popup_0");
    }
}

TEST(BlackMarket, WaitsAMinuteAfterReceivingOutdatedOffers) {
    ManualServerStage stage;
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
    EXPECT_EQ(stage.asked.size(), 2u) << "the offers can have changed";
}

TEST(BlackMarket, UsesTheServersTime) {
    constexpr int64_t hour = 3'600'000;
    ManualServerStage stage;
    stage.Open("UI_store_1");
    stage.Tap("UI_store_1", "btnBlackMarket");
    for (int64_t wrong : {-24, 24}) {
        int64_t now = Platform::Clock::UniversalMillis() - wrong * hour;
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
        stage.Run(1);
        EXPECT_EQ(stage.Text("UI_store_1", "Panel_prop:grid[0]:price"), "72");
        EXPECT_EQ(stage.Text("UI_store_1", "Panel_down:downTime"), "01:00:01");
    }
    EXPECT_EQ(stage.asked.size(), 1u);
}

TEST_F(Market, UsesAMealAtOnceInFastBuyMode) {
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
    EXPECT_EQ(Owned(hotpot), 0) << "the server agrees";
}

TEST_F(Market, OffersToUseMealsThatWereBoughtInAPack) {
    auto eat = [this] { return stage.Find("UI_store_energy", "grid[0]:btnUse")->IsActive(); };
    Player().SetBagInfos({});
    Open("UI_store_energy");
    ASSERT_FALSE(eat());
    Buy("UI_store_energy", "grid[1]:btnbuy");  // a pack of five
    EXPECT_TRUE(eat());
}

TEST_F(Market, ASecondTapOnTheLastMealBuysNothing) {
    Open("UI_store_energy");
    Buy("UI_store_energy", "grid[2]:btnbuy");
    int32_t cash = Player().Cash();
    auto use = stage.CentreOf(*stage.Find("UI_store_energy", "grid[2]:btnUse"));
    stage.TapAt(use);
    stage.Run(1);
    ASSERT_FALSE(stage.Find("UI_store_energy", "grid[2]:btnUse")->IsActive());
    stage.TapAt(use);
    stage.Run(1);
    EXPECT_EQ(Player().Cash(), cash);
}

TEST_F(Market, TheEnergyShopKeepsItsFastBuyMode) {
    auto offers = [this] { return stage.Find("UI_store_energy", "Panel_prop:grid")->ChildCount() - 1; };
    Open("UI_store_energy");
    auto all = offers();
    for (auto& param : {Platform::Value(true), Platform::Value(), Platform::Value(false)}) {
        stage.Tap("UI_store_energy", "Button_close");
        stage.WaitUntilGone("UI_store_energy");
        Open("UI_store_energy", param);
        EXPECT_EQ(offers(), param.IsNone() || param.Bool() ? all / 2 : all) << "packs of five are left out";
    }
}

TEST_F(Market, SmallShopsPlayTheClosingSound) {
    for (auto* shop : {"UI_store_coin", "UI_store_energy", "UI_store_cash"}) {
        Open(shop);
        EXPECT_THAT(Heard([&] { stage.Tap(shop, "Button_close"); }), testing::ElementsAre("Close_Window"));
        stage.WaitUntilGone(shop);
    }
}

TEST_F(Market, LeadsPlayersWhoLackSomethingToAShop) {
    struct Case {
        void (*ask)();
        const char *button, *shop;
    };
    for (auto& [ask, button, shop] : {Case{PopUpManager::OpenCashBuyError, "two:btn1", "UI_store_coin"},
                                      {PopUpManager::OpenGoToCashShop, "one:btn0", "UI_store_cash"},
                                      {PopUpManager::OpenGoToVitShop, "one:btn0", "UI_store_energy"}}) {
        ask();
        AnswerDialog(button);
        stage.WaitFor(shop);
        stage.Run(1);
        if (shop == std::string("UI_store_coin")) {
            int32_t coins = Player().Coin();
            EXPECT_EQ(stage.Text(shop, "grid[0]:count"), "x200");
            Buy(shop, "grid[0]:btnbuy");
            EXPECT_EQ(Player().Coin(), coins + 200);
        }
        stage.Tap(shop, "Button_close");
        stage.WaitUntilGone(shop);
    }
    PopUpManager::OpenGoToCoinShop();
    AnswerDialog();
    EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains(testing::StartsWith("UI_store"))));
}

TEST_F(Market, DoesNotLeadToACashShopThatSellsNothing) {
    for (auto& offer : store->offers) offer.isAvailable = false;
    PopUpManager::OpenGoToCashShop();
    EXPECT_EQ(AnswerDialog(), "Trophies pay in diamonds, and so does a solved case.");
    EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains("UI_store_cash")));
}

TEST_F(Market, PaysEachReceiptOnce) {
    int32_t cash = Player().Cash();
    Open("UI_store_cash");
    auto promisesMore = [&](const std::string& pack) {
        return stage.Find("UI_store_cash", pack + ":Image_label")->IsActive();
    };
    EXPECT_TRUE(!promisesMore("grid[0]") && promisesMore("grid[1]"));
    EXPECT_EQ(stage.Text("UI_store_cash", "grid[1]:Image_label"), "-9.1%") << "30 of 330 are a bonus";
    for (int shown = 1; shown <= 2; ++shown) {
        stage.Tap("UI_store_cash", "grid[0]:btnbuy");
        AnswerDialog();
        EXPECT_EQ(Player().Cash(), cash + 60);
        EXPECT_EQ(store->confirmed, shown);
    }
    ExpectErrorLine("the receipt can't be checked");
    store->receipt = "no receipt at all";
    stage.Tap("UI_store_cash", "grid[0]:btnbuy");
    AnswerDialog();
    EXPECT_EQ(store->confirmed, 2) << "the server has refused the receipt";
    EXPECT_EQ(Player().Cash(), cash + 60);
}

TEST_F(Market, RefusesAReceiptThatPaidAnotherPlayer) {
    Caller other(stage.server);
    other.LogIn();
    CSGooglePayChargeRequest theirs;
    theirs.set_jsondata(store->receipt);
    other.Ask<SCGooglePayChargeResponse>(theirs);
    int32_t cash = Player().Cash();
    Open("UI_store_cash");
    ExpectErrorLine("the receipt was used already");
    stage.Tap("UI_store_cash", "grid[0]:btnbuy");
    EXPECT_EQ(AnswerDialog(), "That receipt was paid out already, perhaps to another player.");
    EXPECT_EQ(Player().Cash(), cash);
    EXPECT_EQ(store->confirmed, 1) << "the store must stop delivering it";
}
