// The market, its shops and the cash store, with the game server: what a player pays and gets is the same on
// both sides.
#include <gtest/gtest.h>

#include "client/player/PlayerInfo.h"
#include "client/services/PopUpManager.h"
#include "client/session/GlobalInfo.h"
#include "events/UIEvent.h"
#include "platform/pointer/Controls.h"
#include "platform/system/Services.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;

namespace {

// Hands out receipts as it is told, also twice.
struct TestStore final : Platform::StoreService {
    void Start(const std::vector<Product>& products, Listener told) override {
        for (auto& product : products) offers.push_back({product.id, "1 \u20ac", "1", "EUR"});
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
    void Agree() {
        stage.WaitFor("UI_popup_0");
        stage.Run(0.5f);
        stage.Tap("UI_popup_0", "Panel_use:one:btn0");
        stage.WaitUntilGone("UI_popup_0");
        stage.Run(0.5f);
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
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_5");
    stage.WaitFor("UI_store_1");
    stage.Run(1);
    int32_t coins = Player().Coin(), owned = Owned(magnifier);
    stage.Tap("UI_store_1", "Imagenumber:btnAdd");
    stage.Tap("UI_store_1", "Imagenumber:btnAdd");
    stage.Tap("UI_store_1", "Imagenumber:btnReduce");
    EXPECT_EQ(stage.Text("UI_store_1", "btn_buy:Image:Text"), "80");
    stage.Tap("UI_store_1", "btn_buy");
    Agree();
    EXPECT_EQ(Player().Coin(), coins - 80);
    EXPECT_EQ(Owned(magnifier), owned + 2);
    Player().SyncPlayerBag();
    stage.Run(1);
    EXPECT_EQ(Player().Coin(), coins - 80);
    EXPECT_EQ(Owned(magnifier), owned + 2) << "as the server counts";
}

TEST_F(Market, AsksForThePriceOfAllAndStaysWhereThePlayerLooks) {
    GlobalInfo::SetEnable_Purchase(true);
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_5");
    stage.WaitFor("UI_store_1");
    stage.Run(1);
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
    stage.WaitFor("UI_popup_0");
    EXPECT_EQ(stage.Text("UI_popup_0", "Panel_use:content"), "Buy this for 30 diamonds?");
    stage.Tap("UI_popup_0", "Panel_use:two:btn1");
    stage.Run(1);
    Agree();
    EXPECT_EQ(Player().Cash(), cash - 30);
    stage.Run(1);
    EXPECT_EQ(stage.Text("UI_store_1", "detail:income:number"), "0");
    EXPECT_FALSE(stage.Find("UI_store_1", "btn_buy")->Get<Platform::Button>()->IsInteractable());
    EXPECT_NEAR(scrolled(), before, 1);
}

TEST_F(Market, RemembersHowManyAreLeftOfAnOffer) {
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_5");
    stage.WaitFor("UI_store_1");
    stage.Run(1);
    const std::string notebook = "Panel_prop:grid[prop_notebook.png]", left = "detail:income:number";
    stage.Tap("UI_store_1", notebook);
    EXPECT_EQ(stage.Text("UI_store_1", left), "3");
    stage.Tap("UI_store_1", "btn_buy");
    Agree();
    EXPECT_EQ(stage.Text("UI_store_1", left), "2");
    stage.Tap("UI_store_1", "Panel_prop:grid[prop_whistle.png]");
    stage.Tap("UI_store_1", notebook);
    EXPECT_EQ(stage.Text("UI_store_1", left), "2");
}

TEST_F(Market, ChangesTheBlackMarketForCash) {
    stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_5");
    stage.WaitFor("UI_store_1");
    stage.Run(1);
    stage.Tap("UI_store_1", "btnBlackMarket");
    stage.Run(1);
    int32_t cash = Player().Cash();
    stage.Tap("UI_store_1", "btn_refresh");
    stage.Run(1);
    EXPECT_EQ(Player().Cash(), cash - 10);
    EXPECT_EQ(stage.Find("UI_store_1", "Panel_prop:grid")->ChildCount(), 1u + 6);
}

TEST_F(Market, AMealBoughtInAHurryIsEatenAtOnce) {
    constexpr int64_t hotpot = 12;
    int32_t cash = Player().Cash(), owned = Owned(hotpot);
    Open("UI_store_energy", true);
    ASSERT_EQ(owned, 0);
    stage.Tap("UI_store_energy", "grid[1]:btnbuy");
    Agree();
    stage.Run(2);
    EXPECT_LT(Player().Cash(), cash);
    EXPECT_EQ(Owned(hotpot), 0);
    Player().SyncPlayerBag();
    stage.Run(1);
    EXPECT_EQ(Owned(hotpot), 0) << "as the server counts";
}

TEST_F(Market, CoinsForCashAreThereAtOnce) {
    int32_t coins = Player().Coin();
    Open("UI_store_coin");
    stage.Tap("UI_store_coin", "grid[0]:btnbuy");
    Agree();
    EXPECT_EQ(Player().Coin(), coins + 1000);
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
