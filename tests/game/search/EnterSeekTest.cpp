// The entry panel: the window before a search, where the player chooses the team. ChooseTeam() opens it and,
// if the team is empty, adds the first officer.
#include <gmock/gmock.h>

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/services/MsgStatusCodeUtil.h"
#include "client/session/GlobalInfo.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "game/search/SearchNames.h"
#include "platform/Clock.h"
#include "platform/canvas/Canvas.h"
#include "platform/pointer/Controls.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "support/SearchStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;

// Parts of the team's first slot. The portrait is hidden while the slot is empty.
const std::string portrait = "Panel_role_1:RawImage_2", removeButton = portrait + ":Button";

TEST(Search, CanBeStartedAfterReconnecting) {
    SearchStage stage;
    // Two requests get lost: the one for the team's time limit and cost, and the one to enter the scene.
    auto sendAsync = std::exchange(NetWorkEvents::SendAsyncMsg, {});
    stage.ChooseTeam(normalScene);
    auto send = std::exchange(NetWorkEvents::SendMsg, {});
    stage.Tap(entryPanel, startButton);
    NetWorkEvents::SendMsg = send;
    NetWorkEvents::SendAsyncMsg = sendAsync;
    NetWorkEvents::OnReconnected({1113, 1101});  // the message ids of the two lost requests
    stage.WaitSeconds(1);
    EXPECT_NE(stage.Text(entryPanel, "Panel_time:Text_1"), "00:00") << "must request the time limit again";
    stage.Tap(entryPanel, startButton);
    stage.WaitFor(hud);  // the window of the running search
}

TEST(Search, TeamWithoutOfficersHasNoTimeAndCostsNoEnergy) {
    SearchStage stage;
    const std::string timeLimit = "Panel_time:Text_1", energy = "Panel_cost:Text_1";
    auto expectZeros = [&] {
        EXPECT_EQ(stage.Text(entryPanel, timeLimit), "00:00");
        EXPECT_EQ(stage.Text(entryPanel, energy), "0");
    };
    CommonHelper::OpenEnterGameSceneUI(normalScene, {});
    stage.WaitFor(entryPanel);
    expectZeros();
    stage.Tap(entryPanel, startButton);
    stage.Tap(dialog, okButton);  // closes the message that the team has no officers
    stage.WaitUntilGone(dialog);

    stage.ChooseTeam(normalScene);
    stage.WaitSeconds(1);
    ASSERT_NE(stage.Text(entryPanel, energy), "0");
    stage.Tap(entryPanel, removeButton);
    SCSearchSceneSelectOfficerResp lateReply;  // to the request that was sent before the officer was removed
    lateReply.set_costseconds(135);
    lateReply.set_vitconsume(8);
    Receive(lateReply);
    expectZeros();
}

TEST(Search, EnergyShopReturnsToTheEntryPanel) {
    SearchStage stage;
    constexpr int64_t pizza = 11;  // a prop that gives energy
    auto player = GlobalInfo::MY_PLAYER_INFO();
    stage.ChooseTeam(normalScene);
    // The shop shows one of these buttons for a pizza: the first if the bag contains one, else the second.
    for (std::string button : {"btnUse", "btnbuy"}) {
        SCOPED_TRACE(button);
        player->SetBagInfos({});
        if (button == "btnUse") player->SetBagInfos({{pizza, 1}});
        ExpectErrorLine("not enough energy");
        MsgStatusCodeUtil::OnError(MsgStatusCodeUtil::VIT_OUT);
        stage.WaitFor(dialog);
        stage.WaitSeconds(1);
        stage.Tap(dialog, okButton);  // opens the shop
        stage.WaitFor("UI_store_energy");
        stage.WaitSeconds(1);
        int32_t energy = player->Vit();
        stage.Tap("UI_store_energy", "grid[0]:" + button);
        EXPECT_TRUE(stage.Until([&] { return player->Vit() > energy; }));
        if (button == "btnbuy") {  // closes the message about the purchase
            stage.WaitSeconds(1);
            stage.Tap(dialog, okButton);
            stage.WaitUntilGone(dialog);
        }
        stage.Tap("UI_store_energy", "Button_close");
        stage.WaitUntilGone("UI_store_energy");
        EXPECT_TRUE(stage.CanTap(entryPanel, startButton));
    }
}

TEST(Search, AfterTheTutorialTheTeamIsKeptForTheNextSearch) {
    SearchStage stage;  // with the tutorial completed
    auto& team = PoliceDispatchManager::Instance();
    auto open = [&] {
        CommonHelper::OpenEnterGameSceneUI(normalScene, {});
        stage.WaitFor(entryPanel);
    };
    stage.Enter(normalScene);
    stage.Leave();
    open();
    EXPECT_EQ(team.GetAll().size(), 1u);
    EXPECT_TRUE(stage.Find(entryPanel, portrait)->IsActive());
    stage.Tap(banner, "Panel_top:Button_quit");  // closes the panel
    stage.WaitUntilGone(entryPanel);

    // Until the second search has been taught, the panel opens with an empty team.
    constexpr int32_t allLessons = (1 << 17) - 1;  // one bit for each lesson
    GuidNewManager::Instance().SyncProgress(allLessons & ~(1 << static_cast<int>(Lesson::SecondSearch)));
    open();
    EXPECT_TRUE(team.GetAll().empty());
    EXPECT_FALSE(stage.Find(entryPanel, portrait)->IsActive());
}

TEST(Search, OfficersAreChosenOnACarousel) {
    SearchStage stage;
    stage.ChooseTeam(normalScene);
    stage.Tap(entryPanel, "Panel_role_2:RawImage_1");  // the empty second slot
    stage.WaitFor(officersWindow);
    stage.WaitSeconds(1);
    auto addToTeam = stage.Find(officersWindow, "Button_send")->Get<Button>();
    auto name = stage.Find(officersWindow, "Text_name");
    auto curve = stage.Find(officersWindow, "Panel_Curve");
    // The screen point at this distance to the right of the centre.
    auto at = [&](float x) { return stage.CentreOf(*curve) + Vec2(x * Canvas::ScaleFactor(), 0); };
    constexpr float cardDistance = 145;  // between the first two cards
    EXPECT_EQ(stage.Text(officersWindow, "Text_number").substr(0, 2), "1/");
    EXPECT_FALSE(addToTeam->IsInteractable()) << "must be disabled: the first officer is already in the team";
    for (int card : {0, 1}) {  // The card of the first officer is the last one, which is drawn on top.
        auto picture =
            stage.Find(officersWindow, "Police_Pool[" + std::to_string(card) + "]")->Get<Graphic>();
        EXPECT_EQ(picture->GetMaterial()->GetShader() == Shader::Find("UI/Gray"), card == 1)
            << "only the officer in the team must be grey";
    }

    // A tapped card moves to the centre. A tap beside the cards stops them: here between two officers.
    stage.TapAt(at(cardDistance));  // the second card
    stage.WaitSeconds(0.1f);
    EXPECT_FALSE(name->IsActive()) << "must be hidden while the cards move";
    stage.TapAt(at(-480));  // beside the cards
    stage.WaitSeconds(1);
    EXPECT_FALSE(name->IsActive()) << "must stay hidden until a card is in the centre";
    stage.TapAt(at(cardDistance / 2));  // the second card, which has stopped on its way
    stage.WaitSeconds(1);
    EXPECT_TRUE(name->IsActive());
    EXPECT_EQ(stage.Text(officersWindow, "Text_number").substr(0, 2), "2/");
    ASSERT_TRUE(addToTeam->IsInteractable());
    stage.Tap(officersWindow, "Button_send");
    stage.WaitUntilGone(officersWindow);
    EXPECT_EQ(PoliceDispatchManager::Instance().GetAll().size(), 2u);
}

// The window UI_TempChapter lists demo searches. Nothing in the game opens it.
TEST(Search, DemoListOpensTheEntryPanel) {
    ClientStage stage;
    stage.EnterCityAndCollectReward();
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_TempChapter");
    stage.WaitFor("UI_TempChapter");
    auto scene = stage.Text("UI_TempChapter", "Content[1]:Text_name");
    stage.Tap("UI_TempChapter", "Content[1]:Buttongift");  // the button to play this search
    stage.WaitFor(entryPanel);
    stage.WaitUntilGone("UI_TempChapter");
    EXPECT_EQ(stage.Text(entryPanel, "Image_sence:RawImage:Text"), scene);
}
