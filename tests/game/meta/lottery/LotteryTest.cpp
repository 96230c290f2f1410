#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "game/meta/lottery/SlotSpin.h"
#include "net/NetworkStatus.h"
#include "protocol/MessageCatalogue.h"
#include "support/ManualServerStage.h"

using namespace QuarinGame;

namespace {

const std::string wheel = "UI_slots_1", home = "UI_mainpanel_1", popUp = "UI_popup_0";

int32_t PropsInTheBag() {
    int32_t count = 0;
    for (auto& [id, prop] : GlobalInfo::MY_PLAYER_INFO()->Bag_infos()) count += prop.count;
    return count;
}

TEST(Lottery, TakesThePriceOnceAndGivesThePrize) {
    ClientStage stage;
    stage.ComeHome();
    stage.Run(1);
    stage.Tap(home, "Button_activities");
    stage.WaitFor("UI_activities_3");
    stage.Run(2);
    stage.Tap("UI_activities_3", "Panel:grid[1]");
    stage.WaitFor(wheel);
    stage.Run(1);

    auto player = GlobalInfo::MY_PLAYER_INFO();
    int32_t coins = player->Coin();
    auto shows = [&](const std::string& id) { return stage.Find(wheel, id)->IsActive(); };
    auto spin = stage.CentreOf(*stage.Find(wheel, "btn_play"));
    for (int i = 0; i < 3; ++i) stage.TapAt(spin);
    ASSERT_TRUE(stage.Until([&] { return !shows("btn_play"); }));
    stage.Tap(wheel, "table:Button_close");
    EXPECT_FALSE(stage.Until([&] { return !shows("table"); }, 1)) << "not during a spin";
    ASSERT_TRUE(stage.Until([&] { return shows("BalanceWin"); }, 10));
    EXPECT_EQ(player->Coin(), coins - 300);

    // If the prize was experience, windows for new levels follow, the first one after the next ping.
    for (int quiet = 0; quiet < 6; ++quiet, stage.Run(1)) {
        if (!stage.CanTap("UI_levelup", "btnSure")) continue;
        stage.Tap("UI_levelup", "btnSure");
        quiet = 0;
    }
    int32_t props = PropsInTheBag();
    stage.Tap(wheel, "BalanceWin:Panel:btnSure");
    PlayerInfoManager::Instance().SyncLatestPlayerInfo();
    player->SyncPlayerBag();
    stage.Run(2);
    EXPECT_EQ(player->Coin(), coins - 300) << "the server agrees";
    EXPECT_EQ(PropsInTheBag(), props);
    stage.Tap(wheel, "table:Button_close");
    stage.WaitUntilGone(wheel);
}

// Opens the wheel with sixteen prizes. Only fourteen have a cell.
struct Wheel : testing::Test {
    ManualServerStage stage;

    Wheel() {
        GlobalInfo::MY_PLAYER_ID = 7;
        PlayerInfoManager::Instance().AddPlayerInfo(Platform::Make<PlayerInfo>(7));
        GlobalInfo::MY_PLAYER_INFO()->SetCoin(100);
        stage.Open(wheel);
        LottoResponse prizes;
        prizes.set_costtype(COST_COIN);
        prizes.set_costvalue(120);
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
        stage.Run(0.3f);
    }
    void Spin(int64_t prize) {
        stage.Tap(wheel, "btn_play");
        LottoBuyResponse granted;
        granted.set_id(prize);
        stage.Receive(granted);
    }
    bool ShowsPrize() { return stage.Find(wheel, "BalanceWin")->IsActive(); }
};

TEST_F(Wheel, ShowsThePrizeOfEachSpin) {
    EXPECT_EQ(stage.Text(wheel, "btn_play:Image:Text"), "120/100");
    struct Case {
        int64_t prize;
        const char *count, *luck;
    };
    for (auto& c : {Case{101, "x1", "41"}, {116, "x16", "57"}, {103, "x3", "0"}}) {
        SCOPED_TRACE(c.prize);
        Spin(c.prize);
        stage.Run(3);
        EXPECT_FALSE(ShowsPrize());
        ASSERT_TRUE(stage.Until([this] { return ShowsPrize(); }, 8));
        EXPECT_EQ(stage.Text(wheel, "BalanceWin:Panel:Image:icon:Text"), c.count);
        EXPECT_EQ(stage.Text(wheel, "luck:Text_number"), c.luck);
        GameEvents::NetWorkEvents::OnReconnected({});
        stage.Run(0.5f);
        stage.Tap(wheel, "BalanceWin:Panel:btnSure");
        stage.Run(0.5f);
    }
    GameEvents::NetWorkEvents::OnReconnected({});
    stage.WaitUntilGone(wheel);
}

TEST_F(Wheel, ShowsThePriceOfTheSelectedPage) {
    Spin(101);
    ASSERT_TRUE(stage.Until([this] { return stage.Text(wheel, "luck:Text_number") == "41"; }, 8));
    stage.Tap(wheel, "pageGroup:Toggle_cash");  // possible as soon as the light has stopped
    ASSERT_TRUE(stage.Until([this] { return ShowsPrize(); }, 2));
    LottoResponse dear;
    dear.set_costtype(COST_CASH);
    dear.set_costvalue(20);
    stage.Receive(dear);
    EXPECT_EQ(stage.Text(wheel, "BalanceWin:Panel:btnAgain:costValue"), "20");
}

TEST_F(Wheel, DoesNotSpinWithoutEnoughMoney) {
    stage.Tap(wheel, "btn_play");
    LottoBuyResponse refused;
    refused.mutable_responsestatus()->set_code(2);
    stage.Receive(refused);
    stage.WaitFor(popUp);
    stage.Run(0.5f);
    EXPECT_EQ(GlobalInfo::MY_PLAYER_INFO()->Coin(), 100);
    stage.Tap(popUp, "one:btn0");
    stage.WaitUntilGone(popUp);
    EXPECT_TRUE(stage.Find(wheel, "btn_play")->IsActive());
}

TEST_F(Wheel, CanSpinAgainAfterATimeout) {
    auto asked = [this] {
        return std::count(stage.asked.begin(), stage.asked.end(), "LottoBuyRequest lottoId: 5");
    };
    stage.Tap(wheel, "btn_play");
    stage.Tap(wheel, "btn_play");
    EXPECT_EQ(asked(), 1);
    EngineCore::EngineCoreEvents::SystemEvents::OnSendingSyncMsgCallback(
        EngineCore::MessageDefine::LottoBuyRequest, EngineCore::NetworkStatus::TIMEOUT);
    stage.WaitFor("UI_popup_0");
    stage.Tap("UI_popup_0", "Panel_use:two:btn0");
    SCPlayerInfoResponse player;
    player.set_playerid(7);
    player.set_coin(30);
    player.set_millisrecoveronevit(300'000);
    stage.Receive(player);
    EXPECT_EQ(stage.Text(wheel, "btn_play:Image:Text"), "120/30");
    stage.Tap(wheel, "btn_play");
    EXPECT_EQ(asked(), 2);
}

TEST_F(Wheel, CanBeClosedAfterASpinWasInterrupted) {
    Spin(105);
    stage.Run(1);
    EngineCore::EngineCoreEvents::UIEvent::HideUIEvent(wheel + ".prefab");
    EXPECT_THAT(stage.asked, testing::Contains("CSPlayerPropRequest "));
    stage.Run(5);
    stage.Open(wheel);
    EXPECT_FALSE(ShowsPrize());
    stage.Tap(wheel, "table:Button_close");
    stage.WaitUntilGone(wheel);
}

TEST(SlotSpin, MovesAtTheGivenSpeedAndStopsAtThePrize) {
    auto object = Platform::SceneObject::Create("wheel");
    auto value = object->Add<SlotValue>();
    value->m_speedCure.keys = {{0, 1.4f}, {1, 1.4f}};  // 0.1 s for each cell
    SlotSpin spin;
    for (auto [prize, cells] : {std::pair(4, 32), {2, 30}, {3, 31}}) {
        SCOPED_TRACE(prize);
        spin.Start(prize);
        int moved = 0;
        while (spin.IsRunning()) moved += spin.Step(*value, 0.1001f);
        EXPECT_EQ(spin.Cell(), prize);
        EXPECT_EQ(moved, cells);
    }
}

}  // namespace
