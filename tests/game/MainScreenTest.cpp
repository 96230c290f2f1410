// The main screen: the city, with the tabs and the banner in front of it.
#include <gmock/gmock.h>

#include <algorithm>

#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "client/session/LoginUtil.h"
#include "config/tables/CityTables.h"
#include "config/tables/ServiceTables.h"
#include "config/tables/StoryTables.h"
#include "events/UIEvent.h"
#include "events/game/BigWorldEvents.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/StoryEvents.h"
#include "game/city/BigWorldManager.h"
#include "game/meta/signin/SignInManager.h"
#include "game/search/SceneModule.h"
#include "game/story/TaskSystem.h"
#include "msg.pb.h"
#include "platform/Scene.h"
#include "platform/canvas/Text.h"
#include "platform/render/Camera.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "support/SearchStage.h"
#include "support/Texts.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace Platform;
using GameEvents::NetWorkEvents::SendMsg;

namespace {

// Controls of the main screen. "Button_back" opens the mailbox, in spite of its name.
const std::string bagTab = "Panel_down:grid:Toggle_3", shopTab = "Panel_down:grid:Toggle_5",
                  mailButton = "Panel_top:Button_back", quitButton = "Panel_top:Button_quit";

struct MainScreen : testing::Test {
    ClientStage stage;

    // Distance from the camera to the "center" of a building, where the camera's flights to it end.
    static float DistanceTo(int64_t building) {
        auto centre =
            Scenes::FindWithTag("sceneRoot")->Find(ConfBuilding::Get(building)->lockResource + "/center");
        return glm::distance(Camera::Main()->GetTransform()->Position(), centre->GetTransform()->Position());
    }
    // Lets the client ask for the daily reward, and simulates a reply that offers it again.
    static void OfferDailyReward() {
        SignInManager::OfferReward();
        SCPlayerCheckInInfoResp reply;
        reply.set_id(1);
        Receive(reply);
    }
};

TEST_F(MainScreen, OpensEvenIfRequestsForTheBuildingsGetLost) {
    int requests = 0;
    auto send = SendMsg;
    SendMsg = Bind([&](const GameEvents::NetWorkEvents::Request& request) {
        bool isLost = dynamic_cast<const CSBuildingListReq*>(request.get()) && ++requests <= 2;
        if (!isLost) send(request);
    });
    stage.EnterCity();
    EXPECT_EQ(requests, 3) << "the client must repeat the request until it gets a reply";
    SendMsg = send;
}

TEST_F(MainScreen, TaskNamesFitTheirRows) {
    stage.EnterCityAndCollectReward();
    auto task = TaskSystem::Mine()->CurrentTaskList().at(0);
    // The gift button of a completed task leaves the least space for its name.
    task->TaskCurrentStatus = TaskStatus::COMPLETED;
    GameEvents::TaskEvents::OnCompletedTask(/*replyCode=*/0, task);
    stage.WaitSeconds(0.5f);
    auto name = stage.Find("UI_mainpanel_1", "ScrollView:Viewport:Content[0]:Text")->Get<Text>();
    for (auto* row : ConfTask::Array())
        for (auto& text : InEachLanguage(row->name)) {
            name->SetText(text);
            EXPECT_LE(name->PreferredHeight(), name->GetRect()->Rect().height) << text;
        }
}

// When a feature adds a prop to the client's bag, the client must ask the server for the player's experience
// and energy, since the prop may have changed them.
TEST_F(MainScreen, PropsFromAnyFeatureUpdateExperienceAndEnergy) {
    stage.EnterCityAndCollectReward();
    // A prop that gives 200 experience. This is enough for level 2, which also refills the energy.
    constexpr int64_t caseFile = 402;
    auto player = GlobalInfo::MY_PLAYER_INFO();
    ASSERT_EQ(player->Level(), 1);
    player->SetVit(10);          // the energy that the client shows
    stage.AddProp(caseFile, 1);  // only on the server
    stage.WaitSeconds(0.2f);
    player->AddSingleBagInfo(caseFile, 1);  // in the client's bag, as a feature would
    stage.WaitFor("UI_levelup", 3);
    stage.WaitSeconds(3);
    EXPECT_EQ(player->Level(), 2);
    EXPECT_GE(player->Vit(), 120) << "must be the server's value";
}

TEST_F(MainScreen, TheDailyRewardIsNotOfferedAfterALogout) {
    stage.EnterCityAndCollectReward();
    // While the level-up window is open, the daily reward isn't offered yet.
    auto notice = std::make_shared<SCPlayerUpLevel>();
    notice->set_newlevel(2);
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
        {.UIName = "UI_levelup.prefab", .Param = std::make_shared<LevelUpData>(LevelUpData{notice, {}})});
    stage.WaitFor("UI_levelup");
    OfferDailyReward();
    LoginUtil::BackToLogin(ENUM_ACCOUNT_TYPE::E_INVALID);
    auto isOffered = [&] { return std::ranges::count(stage.Windows(), "UI_dailyattendance") > 0; };
    EXPECT_FALSE(stage.Until(isOffered, 2));
}

TEST_F(MainScreen, TheDailyRewardWaitsForOpenWindows) {
    using namespace EngineCore::EngineCoreEvents;
    stage.EnterCityAndCollectReward();
    UIEvent::ShowUIEvent("UI_jigsaws_2.prefab");
    stage.WaitFor("UI_jigsaws_2");
    OfferDailyReward();
    stage.WaitSeconds(3);
    EXPECT_EQ(std::ranges::count(stage.Windows(), "UI_dailyattendance"), 0);
    UIEvent::HideUIEvent("UI_jigsaws_2.prefab");
    stage.WaitFor("UI_dailyattendance", 2);
}

TEST_F(MainScreen, TheDailyRewardIsNotOfferedTwiceIfTheFirstRequestFails) {
    stage.EnterCity();
    stage.WaitFor("UI_dailyattendance");
    stage.WaitSeconds(2);
    AllowConnectionErrors();
    stage.server.Stop();
    const std::string collect = "btn_buy", tryAgain = "Panel_use:two:btn0";
    stage.Tap("UI_dailyattendance", collect);
    stage.WaitFor("UI_popup_0");  // reports the lost connection
    stage.server.Start();
    stage.Tap("UI_popup_0", tryAgain);
    stage.WaitUntilGone("UI_popup_0");
    stage.WaitSeconds(3);
    stage.Tap("UI_dailyattendance", collect);
    stage.Tap("UI_GiftResult", "btnSure");
    stage.WaitUntilGone("UI_GiftResult");
    stage.WaitSeconds(5);
    EXPECT_THAT(stage.Windows(), testing::Not(testing::Contains("UI_dailyattendance")));
}

TEST_F(MainScreen, TheCameraStaysWhereAFlightEnds) {
    stage.EnterCity();
    constexpr int64_t building = 5;
    ASSERT_GT(DistanceTo(building), 1);
    GameEvents::BigWorld_Event::OnCameraMove(building);
    stage.WaitSeconds(4);
    EXPECT_LT(DistanceTo(building), 0.01f);
    stage.WaitSeconds(4);
    EXPECT_LT(DistanceTo(building), 0.01f) << "the camera must not move back";
}

TEST_F(MainScreen, QuitClosesAllWindowsAndChoosesTheCityTab) {
    stage.EnterCityAndCollectReward();
    auto cityWindows = stage.Windows();
    const std::string mainScreen = "UI_mainpanel_1", banner = "UI_mainpanel_toparea";
    const std::string activities = "Button_activities";  // only visible on the city tab
    stage.Tap(mainScreen, shopTab);
    stage.WaitFor("UI_store_1");
    stage.WaitSeconds(1);
    stage.Tap(banner, mailButton);
    stage.WaitFor("UI_mail_1");
    stage.WaitSeconds(1);
    EXPECT_FALSE(stage.Find(mainScreen, activities)->IsActive());
    stage.Tap(banner, quitButton);
    stage.WaitSeconds(1);
    EXPECT_EQ(stage.Windows(), cityWindows);
    EXPECT_EQ(GameEvents::UIEvents::UI_GameEntry_Event::GetCurrentGameEntryUI(), "UI_city.prefab");
    EXPECT_TRUE(stage.Find(mainScreen, activities)->IsActive());
}

// The quit button disappears after the first tap, and the second one could hit the mail button.
TEST_F(MainScreen, ADoubleTapOnQuitDoesNotReopenTheMailbox) {
    stage.EnterCityAndCollectReward();
    const std::string banner = "UI_mainpanel_toparea", mailbox = "UI_mail_1";
    for (float secondsBetweenTaps : {0.0f, 0.1f, 0.25f, 0.35f}) {
        stage.Tap(banner, mailButton);
        stage.WaitFor(mailbox);
        stage.WaitSeconds(1);
        auto position = stage.CentreOf(*stage.Find(banner, quitButton));
        stage.TapAt(position);
        stage.WaitSeconds(secondsBetweenTaps);
        stage.TapAt(position);
        stage.WaitSeconds(2);
        constexpr size_t windowsOfMainScreen = 3;
        EXPECT_EQ(stage.Windows().size(), windowsOfMainScreen) << secondsBetweenTaps;
    }
}

// In a search, the player looks for hidden objects in a scene.
TEST(EnteringASearch, ClosesTheWindowsOfTheMainScreen) {
    SearchStage stage;
    stage.Tap("UI_mainpanel_1", bagTab);
    stage.WaitFor("UI_bag_1");
    constexpr int64_t scene = 10101;  // any scene
    stage.Enter(scene);
    EXPECT_EQ(stage.Windows(), std::vector<std::string>{"UI_sence_1"});
}

// A search without content that records whether the player has left it.
struct EmptySearch final : SceneBase {
    explicit EmptySearch(bool& hasEnded) : SceneBase(SceneMode::NORMALGAME), hasEnded(hasEnded) {}
    void DestroyScene() override { hasEnded = true; }
    bool& hasEnded;
};

TEST_F(MainScreen, ALevelUpThatUnlocksABuildingLeavesTheSearchAndShowsTheBuilding) {
    stage.EnterCity();
    // Replace the city by a search.
    bool hasEnded = false;
    BigWorldManager::Instance().ClearBigWorld();
    EngineCore::FrameMgr::Instance().HideAllFrames();
    SceneModule::Instance()->SetCurrentScene(Platform::Make<EmptySearch>(hasEnded));

    constexpr int64_t building = 3;
    auto notice = std::make_shared<SCPlayerUpLevel>();
    notice->set_unlockbuildid(building);
    int callbackCalls = 0;  // A real search passes a callback that leaves it when the window closes.
    auto data =
        std::make_shared<LevelUpData>(LevelUpData{notice, Bind([&callbackCalls] { ++callbackCalls; })});
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
        {.UIName = "UI_levelup.prefab", .Param = data});
    stage.WaitFor("UI_levelup");
    SCPlayerUpLevel nextLevel;  // reached at the same time, and unlocks nothing
    nextLevel.set_oldlevel(1);
    nextLevel.set_newlevel(2);
    Receive(nextLevel);
    stage.WaitSeconds(3);
    stage.Tap("UI_levelup", "btnSure");
    EXPECT_FALSE(hasEnded) << "the window must open for the next level first";
    stage.WaitSeconds(3);
    stage.Tap("UI_levelup", "btnSure");
    EXPECT_TRUE(hasEnded);
    EXPECT_FALSE(SceneModule::Instance()->CurrentScene()->IsSearchOrTalk());
    EXPECT_EQ(callbackCalls, 0) << "the search must not be left twice";
    stage.WaitFor("UI_mainpanel_1", 60);
    stage.WaitSeconds(4);
    EXPECT_LT(DistanceTo(building), 0.01f) << "the camera must have moved to the building";
}

TEST_F(MainScreen, ALevelUpThatUnlocksABuildingClosesTheMailbox) {
    stage.EnterCityAndCollectReward();
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent("UI_mail_1.prefab");
    stage.WaitFor("UI_mail_1");
    auto notice = std::make_shared<SCPlayerUpLevel>();
    notice->set_unlockbuildid(3);
    EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam(
        {.UIName = "UI_levelup.prefab", .Param = std::make_shared<LevelUpData>(LevelUpData{notice, {}})});
    stage.WaitFor("UI_levelup");
    stage.WaitSeconds(3);
    stage.Tap("UI_levelup", "btnSure");
    stage.WaitUntilGone("UI_mail_1", 2);
}

}  // namespace
