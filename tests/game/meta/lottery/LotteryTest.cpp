// Tests the lottery: a light runs around a wheel of prizes and stops at the one that the server has chosen.
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/ServiceTables.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "game/meta/lottery/SlotSpin.h"
#include "net/NetworkStatus.h"
#include "protocol/MessageCatalogue.h"
#include "protocol/StatusCodes.h"
#include "support/ManualServerStage.h"

using namespace QuarinGame;

namespace {

// Windows. Parts of the wheel's window: btn_play buys a spin, and BalanceWin shows the prize.
const std::string wheel = "UI_slots_1", home = "UI_mainpanel_1", popUp = "UI_popup_0";

constexpr int64_t playerId = 7;  // for tests without a real server

int32_t PropsInTheBag() {
    int32_t count = 0;
    for (auto& [id, prop] : GlobalInfo::MY_PLAYER_INFO()->Bag_infos()) count += prop.count;
    return count;
}

// Plays with a real game server.
TEST(Lottery, ChargesOnceForASpinAndGivesThePrize) {
    ClientStage stage;
    stage.EnterCityAndCollectReward();
    stage.WaitSeconds(1);
    stage.Tap(home, "Button_activities");
    stage.WaitFor("UI_activities_3");
    stage.WaitSeconds(2);
    stage.Tap("UI_activities_3", "Panel:grid[1]");  // the lottery is the second activity
    stage.WaitFor(wheel);
    stage.WaitSeconds(1);

    auto player = GlobalInfo::MY_PLAYER_INFO();
    const int32_t price = ValueOf(ServiceSetting::WHEEL_COINS);
    int32_t coins = player->Coin();
    auto shows = [&](const std::string& id) { return stage.Find(wheel, id)->IsActive(); };
    auto spinButton = stage.CentreOf(*stage.Find(wheel, "btn_play"));
    for (int i = 0; i < 3; ++i) stage.TapAt(spinButton);  // only the first tap may buy a spin
    ASSERT_TRUE(stage.Until([&] { return !shows("btn_play"); }));
    stage.Tap(wheel, "table:Button_close");
    EXPECT_FALSE(stage.Until([&] { return !stage.IsShown(wheel); }, 1)) << "must stay open during a spin";
    ASSERT_TRUE(stage.Until([&] { return shows("BalanceWin"); }, 10));
    EXPECT_EQ(player->Coin(), coins - price);

    // If the prize was experience, windows for new levels follow. The server can announce a level in each
    // reply to a ping: wait until none has opened for 6 s, which is longer than the pause between two pings.
    for (int quietSeconds = 0; quietSeconds < 6; ++quietSeconds, stage.WaitSeconds(1)) {
        if (!stage.CanTap("UI_levelup", "btnSure")) continue;
        stage.Tap("UI_levelup", "btnSure");
        quietSeconds = 0;
    }
    int32_t props = PropsInTheBag();  // with the prize, which the client adds without asking the server
    stage.Tap(wheel, "BalanceWin:Panel:btnSure");
    PlayerInfoManager::Instance().SyncLatestPlayerInfo();
    player->SyncPlayerBag();
    stage.WaitSeconds(2);
    EXPECT_EQ(player->Coin(), coins - price) << "the server must have the same balance";
    EXPECT_EQ(PropsInTheBag(), props) << "the server must have put the same prize into the bag";
    stage.Tap(wheel, "table:Button_close");
    stage.WaitUntilGone(wheel);
}

// Opens the wheel with the prizes 101 to 116, two more than it has cells. Prize 103 is the special one.
struct Wheel : testing::Test {
    ManualServerStage stage;

    Wheel() {
        GlobalInfo::MY_PLAYER_ID = playerId;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(playerId));
        GlobalInfo::MY_PLAYER_INFO()->SetCoin(100);
        stage.Open(wheel);
        LottoResponse prizes;
        prizes.set_costtype(COST_COIN);
        prizes.set_costvalue(120);  // more than the player has, but only the server checks that
        prizes.set_lottoid(5);
        prizes.set_lucky(40);
        for (int i = 1; i <= 16; ++i) {
            auto* prize = prizes.add_items();
            prize->set_id(100 + i);
            prize->set_propid(i % 7 + 1);
            prize->set_count(i);
            prize->set_lucky(i);
            prize->set_special(i == 3);
        }
        stage.Receive(prizes);
        stage.WaitSeconds(0.3f);
    }
    void Spin(int64_t prizeId) {
        stage.Tap(wheel, "btn_play");
        LottoBuyResponse granted;
        granted.set_id(prizeId);
        stage.Receive(granted);
    }
    bool ShowsPrize() { return stage.Find(wheel, "BalanceWin")->IsActive(); }
};

TEST_F(Wheel, ShowsThePrizeOfEachSpin) {
    struct Case {
        int64_t prizeId;
        const char *count, *luck;
    };
    for (auto& c : {Case{101, "x1", "41"},  // adds 1 to the luck of 40
                    {116, "x16", "57"},     // has no cell
                    {103, "x3", "0"}}) {    // the special prize resets the luck
        SCOPED_TRACE(c.prizeId);
        Spin(c.prizeId);
        stage.WaitSeconds(3);
        EXPECT_FALSE(ShowsPrize()) << "the light must still be running";
        ASSERT_TRUE(stage.Until([this] { return ShowsPrize(); }, 8));
        EXPECT_EQ(stage.Text(wheel, "BalanceWin:Panel:Image:icon:Text"), c.count);
        EXPECT_EQ(stage.Text(wheel, "luck:Text_number"), c.luck);
        stage.Tap(wheel, "BalanceWin:Panel:btnSure");
        stage.WaitSeconds(0.5f);
    }
}

TEST_F(Wheel, AnOutageClosesItUnlessItShowsAPrize) {
    Spin(101);
    ASSERT_TRUE(stage.Until([this] { return ShowsPrize(); }, 10));
    GameEvents::NetWorkEvents::OnReconnected({});  // the wheel must stay open
    stage.WaitSeconds(0.5f);
    stage.Tap(wheel, "BalanceWin:Panel:btnSure");
    stage.WaitSeconds(0.5f);
    GameEvents::NetWorkEvents::OnReconnected({});
    stage.WaitUntilGone(wheel);
}

TEST_F(Wheel, ShowsPriceAndBalance) {
    const std::string priceAndBalance = "btn_play:Image:Text";
    EXPECT_EQ(stage.Text(wheel, priceAndBalance), "120/100");
    SCPlayerInfoResponse player;
    player.set_playerid(playerId);
    player.set_coin(30);
    stage.Receive(player);
    EXPECT_EQ(stage.Text(wheel, priceAndBalance), "120/30");
}

// On one page, a spin costs coins; on the other, cash.
TEST_F(Wheel, TheButtonForAnotherSpinShowsThePriceOfTheChosenPage) {
    Spin(101);
    ASSERT_TRUE(stage.Until([this] { return stage.Text(wheel, "luck:Text_number") == "41"; }, 8));
    stage.Tap(wheel, "pageGroup:Toggle_cash");  // possible as soon as the light has stopped
    ASSERT_TRUE(stage.Until([this] { return ShowsPrize(); }, 2));
    LottoResponse cashPrizes;
    cashPrizes.set_costtype(COST_CASH);
    cashPrizes.set_costvalue(20);
    stage.Receive(cashPrizes);
    EXPECT_EQ(stage.Text(wheel, "BalanceWin:Panel:btnAgain:costValue"), "20");
}

TEST_F(Wheel, DoesNotSpinWithoutEnoughMoney) {
    stage.Tap(wheel, "btn_play");
    LottoBuyResponse refused;
    refused.mutable_responsestatus()->set_code(MsgStatusCodeUtil::COIN_ERROR);
    stage.Receive(refused);
    stage.WaitFor(popUp);
    stage.WaitSeconds(0.5f);
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->Coin(), 100);
    stage.Tap(popUp, "one:btn0");
    stage.WaitUntilGone(popUp);
    EXPECT_TRUE(stage.Find(wheel, "btn_play")->IsActive());
}

TEST_F(Wheel, CanSpinAgainAfterATimeout) {
    auto requests = [this] {
        return std::count(stage.requests.begin(), stage.requests.end(), "LottoBuyRequest lottoId: 5");
    };
    stage.Tap(wheel, "btn_play");
    stage.Tap(wheel, "btn_play");
    EXPECT_EQ(requests(), 1) << "taps must be ignored until the reply arrives";
    EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(
        EngineCore::MessageDefine::LottoBuyRequest, EngineCore::NetworkStatus::TIMEOUT);
    stage.WaitFor(popUp);                    // the offline dialog
    stage.Tap(popUp, "Panel_use:two:btn0");  // closes it
    stage.Tap(wheel, "btn_play");
    EXPECT_EQ(requests(), 2);
}

TEST_F(Wheel, ClosingItEndsTheSpinAndRequestsTheBag) {
    Spin(105);
    stage.WaitSeconds(1);
    EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(wheel + ".prefab");
    // The server has already put the prize into the bag.
    EXPECT_THAT(stage.requests, testing::Contains("CSPlayerPropRequest "));  // a request without fields
    stage.WaitSeconds(5);  // longer than the spin would have taken
    stage.Open(wheel);
    EXPECT_FALSE(ShowsPrize());
    stage.Tap(wheel, "table:Button_close");
    stage.WaitUntilGone(wheel);
}

TEST(SlotSpin, MovesAtTheGivenSpeedAndStopsAtThePrize) {
    auto object = Platform::SceneObject::Create("wheel");
    auto settings = object->Add<SlotValue>();
    // The seconds for a full turn, from the start (0) to the end (1) of the spin: 0.1 s for each of 14 cells.
    settings->m_speedCure.keys = {{0, 1.4f}, {1, 1.4f}};
    SlotSpin spin;
    settings->m_totalTime = 3;        // in seconds
    constexpr float frame = 0.1001f;  // in seconds; enough for one cell despite rounding errors
    // The light starts at cell 0 and moves by a cell in each frame, but not in frame 30, when the time ends.
    // So it has passed 29 cells then, two turns and one cell. From cell 1, it goes on to the prize.
    for (auto [prizeCell, passedCells] : {std::pair(2, 30), {3, 31}, {4, 32}}) {
        SCOPED_TRACE(prizeCell);
        spin.Start(prizeCell);
        int passed = 0;
        while (spin.IsRunning()) passed += spin.Step(*settings, frame);
        EXPECT_EQ(spin.LitCell(), prizeCell);
        EXPECT_EQ(passed, passedCells);
    }
}

}  // namespace
