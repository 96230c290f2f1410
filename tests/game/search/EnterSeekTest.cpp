// The window before a search, where the player chooses the team.
#include <gmock/gmock.h>

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "net/MessageHandler.h"
#include "platform/Clock.h"
#include "platform/canvas/Canvas.h"
#include "platform/pointer/Controls.h"
#include "support/ErrorLines.h"
#include "support/SearchStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;

TEST(Search, CanBeStartedAfterReconnecting) {
    SearchStage stage;
    auto sendAsync = std::exchange(NetWorkEvents::SendAsyncMsg, {});
    stage.ChooseTeam(10101);
    auto send = std::exchange(NetWorkEvents::SendMsg, {});
    stage.Tap("UI_start_1", "Button_action");
    NetWorkEvents::SendMsg = send;
    NetWorkEvents::SendAsyncMsg = sendAsync;
    NetWorkEvents::OnReconnected({1101, 1113});
    stage.Run(1);
    EXPECT_NE(stage.Text("UI_start_1", "Panel_time:Text_1"), "00:00");
    stage.Tap("UI_start_1", "Button_action");
    stage.WaitFor("UI_sence_1");
}

TEST(Search, TeamWithoutOfficersCostsNothing) {
    SearchStage stage;
    const std::string window = "UI_start_1", time = "Panel_time:Text_1", energy = "Panel_cost:Text_1";
    auto expectNothing = [&] {
        EXPECT_EQ(stage.Text(window, time), "00:00");
        EXPECT_EQ(stage.Text(window, energy), "0");
    };
    CommonHelper::OpenEnterGameSceneUI(10101, {});
    stage.WaitFor(window);
    expectNothing();
    stage.Tap(window, "Button_action");
    stage.Tap("UI_popup_0", "Panel_use:one:btn0");  // the error that the team has no officers
    stage.WaitUntilGone("UI_popup_0");

    stage.ChooseTeam(10101);
    stage.Run(1);
    ASSERT_NE(stage.Text(window, energy), "0");
    stage.Tap(window, "Panel_role_1:RawImage_2:Button");
    auto late = std::make_shared<SCSearchSceneSelectOfficerResp>();
    late->set_costseconds(135);
    late->set_vitconsume(8);
    EngineCore::MessageHandler::Call(1114, late);
    expectNothing();
}

TEST(Search, EnergyShopReturnsToTheEntryPanel) {
    SearchStage stage;
    constexpr int64_t pizza = 11;
    auto player = GlobalInfo::MY_PLAYER_INFO();
    stage.ChooseTeam(10101);
    for (std::string meal : {"btnUse", "btnbuy"}) {
        SCOPED_TRACE(meal);
        player->SetBagInfos({});
        if (meal == "btnUse") player->SetBagInfos({{pizza, 1}});
        ExpectErrorLine("not enough energy");
        MsgStatusCodeUtil::OnError(MsgStatusCodeUtil::VIT_OUT);
        stage.WaitFor("UI_popup_0");
        stage.Run(1);
        stage.Tap("UI_popup_0", "Panel_use:one:btn0");
        stage.WaitFor("UI_store_energy");
        stage.Run(1);
        int32_t energy = player->Vit();
        stage.Tap("UI_store_energy", "grid[0]:" + meal);
        EXPECT_TRUE(stage.Until([&] { return player->Vit() > energy; }));
        if (meal == "btnbuy") {
            stage.Run(1);
            stage.Tap("UI_popup_0", "Panel_use:one:btn0");
            stage.WaitUntilGone("UI_popup_0");
        }
        stage.Tap("UI_store_energy", "Button_close");
        stage.WaitUntilGone("UI_store_energy");
        EXPECT_TRUE(stage.CanTap("UI_start_1", "Button_action"));
    }
}

TEST(Search, TeamIsKeptForTheNextSearchAfterTheTutorial) {
    SearchStage stage;
    auto& team = PoliceDispatchManager::Instance();
    auto open = [&] {
        CommonHelper::OpenEnterGameSceneUI(10101, {});
        stage.WaitFor("UI_start_1");
    };
    stage.Enter(10101);
    stage.Leave();
    open();
    EXPECT_EQ(team.GetAll().size(), 1u);
    EXPECT_TRUE(stage.Find("UI_start_1", "Panel_role_1:RawImage_2")->IsActive());
    stage.Tap("UI_mainpanel_toparea", "Panel_top:Button_quit");
    stage.WaitUntilGone("UI_start_1");

    GuidNewManager::Instance().SyncProgress(131071 & ~(1 << static_cast<int>(Lesson::SecondSearch)));
    open();
    EXPECT_TRUE(team.GetAll().empty());
    EXPECT_FALSE(stage.Find("UI_start_1", "Panel_role_1:RawImage_2")->IsActive());
}

TEST(Search, OfficersAreChosenOnACarousel) {
    SearchStage stage;
    const std::string window = "UI_select_police2";
    stage.ChooseTeam(10101);
    stage.Tap("UI_start_1", "Panel_role_2:RawImage_1");
    stage.WaitFor(window);
    stage.Run(1);
    auto send = stage.Find(window, "Button_send")->Get<Button>();
    auto name = stage.Find(window, "Text_name");
    auto curve = stage.Find(window, "Panel_Curve");
    auto at = [&](float x) { return stage.CentreOf(*curve) + Vec2(x * Canvas::ScaleFactor(), 0); };
    constexpr float next = 180;  // distance of the next card from the centre
    EXPECT_EQ(stage.Text(window, "Text_number").substr(0, 2), "1/");
    EXPECT_FALSE(send->IsInteractable()) << "already in the team";

    stage.TapAt(at(next));
    stage.Run(0.1f);
    EXPECT_FALSE(name->IsActive()) << "hidden while the cards move";
    stage.TapAt(at(-480));  // beside the cards
    stage.Run(1);
    EXPECT_FALSE(name->IsActive()) << "the press has stopped the cards between two officers";
    stage.TapAt(at(next / 2));  // where the second card has stopped
    stage.Run(1);
    EXPECT_TRUE(name->IsActive());
    EXPECT_EQ(stage.Text(window, "Text_number").substr(0, 2), "2/");
    ASSERT_TRUE(send->IsInteractable());
    stage.Tap(window, "Button_send");
    stage.WaitUntilGone(window);
    EXPECT_EQ(PoliceDispatchManager::Instance().GetAll().size(), 2u);
}

TEST(Search, DemoListOpensTheEntryPanel) {
    ClientStage stage;
    stage.EnterCityAndCollectReward();
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_TempChapter");
    stage.WaitFor("UI_TempChapter");
    auto scene = stage.Text("UI_TempChapter", "Content[1]:Text_name");
    stage.Tap("UI_TempChapter", "Content[1]:Buttongift");
    stage.WaitFor("UI_start_1");
    stage.WaitUntilGone("UI_TempChapter");
    EXPECT_EQ(stage.Text("UI_start_1", "Image_sence:RawImage:Text"), scene);
}
