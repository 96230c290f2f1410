// Before a search: who goes, and what it costs.
#include <gmock/gmock.h>

#include "client/player/PlayerInfo.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "events/UIEvent.h"
#include "events/game/EnterEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/SkillEvents.h"
#include "main/Misfits.h"
#include "net/MessageHandler.h"
#include "platform/Clock.h"
#include "platform/canvas/Canvas.h"
#include "platform/pointer/Controls.h"
#include "support/ErrorLines.h"
#include "support/SearchStage.h"
#include "support/Texts.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;

TEST(Search, CanBeEnteredWhenTheLineIsBack) {
    SearchStage stage;
    auto sendAsync = std::exchange(NetWorkEvents::SendAsyncMsg, {});
    stage.ChooseTeam(10101);
    auto send = std::exchange(NetWorkEvents::SendMsg, {});
    stage.Tap("UI_start_1", "Button_action");
    NetWorkEvents::SendMsg = send;
    NetWorkEvents::SendAsyncMsg = sendAsync;
    NetWorkEvents::OnReconnected({1101, 1113});
    stage.Run(1);
    EXPECT_NE(stage.Text("UI_start_1", "Panel_time:Text_1"), "–") << "what the team brings";
    stage.Tap("UI_start_1", "Button_action");
    stage.WaitFor("UI_sence_1");
}

TEST(Search, ATeamOfNobodyCostsNothing) {
    SearchStage stage;
    stage.ChooseTeam(10101);
    stage.Run(1);
    ASSERT_NE(stage.Text("UI_start_1", "Panel_cost:Text_1"), "–");
    stage.Tap("UI_start_1", "Panel_role_1:RawImage_2:Button");
    auto late = std::make_shared<SCSearchSceneSelectOfficerResp>();
    late->set_costseconds(135);
    late->set_vitconsume(8);
    EngineCore::MessageHandler::Call(1114, late);
    for (auto* cost : {"Panel_time:Text_1", "Panel_cost:Text_1"})
        EXPECT_EQ(stage.Text("UI_start_1", cost), "–");
}

TEST(Search, WhoeverIsTiredEatsAndIsBackWhereHeWasAboutToBegin) {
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

TEST(Search, WhoeverIsTooTiredForAllOfThemHearsThatSomeCanGo) {
    SearchStage stage;
    stage.ChooseTeam(10101);
    stage.Tap("UI_start_1", "Panel_role_2:RawImage_1");
    stage.WaitFor("UI_select_police2");
    stage.Tap("UI_select_police2", "Button_send");
    stage.WaitUntilGone("UI_select_police2");
    stage.Run(1);
    auto& team = PoliceDispatchManager::Instance();
    int32_t cost = team.Total_vit_cost;
    auto player = GlobalInfo::MY_PLAYER_INFO();
    struct {
        int32_t energy;
        bool isTold;
    } cases[] = {{cost, false}, {cost - 1, true}, {1, false}, {cost, false}};
    ASSERT_GT(team.GetAll().size(), 1u);
    auto hint = stage.Find("UI_start_1", "tired");
    for (auto [energy, isTold] : cases) {
        SCOPED_TRACE(energy);
        player->ChangeVit(energy - player->Vit());
        EXPECT_EQ(hint->IsActive(), isTold);
    }
    player->ChangeVit(1 - player->Vit());
    for (auto& translation : InEachLanguage("start.smaller_team")) {
        hint->Get<Text>()->SetText(translation);
        EXPECT_THAT(Misfits(), testing::IsEmpty());
    }
    GameEvents::Skill_Event::OnUnlimitedVitSkillStart();
    EXPECT_FALSE(hint->IsActive()) << "coffee is enough for all";
}

TEST(Search, CostsEnergyAgainOnceTheCoffeeHasWornOff) {
    SearchStage stage;
    constexpr int64_t coffee = 14;
    const std::string cost = "Panel_cost:Text_1";
    auto find = std::make_shared<GmAddProp>();
    find->set_propid(coffee);
    find->set_count(1);
    NetWorkEvents::SendAsyncMsg(find);
    stage.Run(1);
    auto drink = std::make_shared<CSSkillEmitRequest>();
    drink->set_propid(coffee);
    drink->set_count(1);
    NetWorkEvents::SendAsyncMsg(drink);
    stage.Run(1);
    stage.ChooseTeam(10101);
    ASSERT_TRUE(stage.Until([&] { return stage.Text("UI_start_1", cost) == "0"; }));
    constexpr double tenMinutes = 600;
    Clock::Advance(tenMinutes);
    EXPECT_TRUE(stage.Until([&] { return stage.Text("UI_start_1", cost) == "8"; }, 10));
}

TEST(Search, TheTeamThatWentLastIsTheFirstChoiceAlsoAfterARestart) {
    SearchStage stage;
    auto& team = PoliceDispatchManager::Instance();
    stage.Enter(10101);
    auto went = team.GetAllDispathOfficersID();
    ASSERT_FALSE(went.empty());
    stage.Leave();
    team.Clear();
    CommonHelper::OpenEnterGameSceneUI(10101, {});
    stage.WaitFor("UI_start_1");
    EXPECT_EQ(team.GetAllDispathOfficersID(), went);
}

TEST(Search, SomebodyIsReadyToGoToTheVeryFirst) {
    SearchStage stage;
    CommonHelper::OpenEnterGameSceneUI(10101, {});
    stage.Tap("UI_start_1", "Button_action");
    stage.WaitFor("UI_sence_1");
}

TEST(Search, NobodyIsSentTwice) {
    SearchStage stage;
    stage.ChooseTeam(10101);
    stage.Tap("UI_start_1", "Panel_role_2:RawImage_1");
    stage.WaitFor("UI_select_police2");
    stage.Run(1);
    EXPECT_EQ(stage.Text("UI_select_police2", "Text_number").substr(0, 2), "2/") << "the first who is free";
    auto send = stage.Find("UI_select_police2", "Button_send")->Get<Button>();
    EXPECT_TRUE(send->IsInteractable());
    UIEvents::UI_Select_Police_Event::OnIndexChosen(0);
    stage.Run(1);
    EXPECT_FALSE(send->IsInteractable());
    stage.Tap("UI_select_police2", "Button_send");
    stage.Run(1);
    EXPECT_EQ(stage.Windows().back(), "UI_select_police2");

    // Whoever taps beside the faces while they glide stops nothing.
    UIEvents::UI_Select_Police_Event::OnIndexChosen(1);
    stage.Run(0.1f);
    auto row = stage.Find("UI_select_police2", "Panel_Curve");
    stage.TapAt(stage.CentreOf(*row) - Vec2(row->GetRect()->Size().x * Canvas::ScaleFactor() / 2 - 8, 0));
    stage.Run(1);
    EXPECT_TRUE(stage.Find("UI_select_police2", "Text_name")->IsActive());
    EXPECT_TRUE(send->IsInteractable());
}

TEST(Search, IsOfferedToVisitorsByAList) {
    ClientStage stage;
    stage.ComeHome();
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_TempChapter");
    stage.WaitFor("UI_TempChapter");
    auto room = stage.Text("UI_TempChapter", "Content[1]:Text_name");
    stage.Tap("UI_TempChapter", "Content[1]:Buttongift");
    stage.WaitFor("UI_start_1");
    stage.WaitUntilGone("UI_TempChapter");
    EXPECT_EQ(stage.Text("UI_start_1", "Image_sence:RawImage:Text"), room);
}
