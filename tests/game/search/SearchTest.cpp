// Searches in the complete client: the player looks for hidden items against the clock. The HUD lists a few
// at a time. The player's officers can find items, too: AutoPickSceneItems() simulates this. FindItem() finds
// an item by taps. It belongs to the scripts that play the game, and so it is tested here, too.
#include <SDL2/SDL_keycode.h>
#include <gmock/gmock.h>

#include <optional>

#include "client/player/PlayerInfo.h"
#include "client/services/PopUpManager.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/SceneTables.h"
#include "config/tables/ServiceTables.h"
#include "effects/BlurEffects.h"
#include "effects/PostEffectBehaviour.h"
#include "engine/kernel/AudioModule.h"
#include "engine/kernel/LoadPriority.h"
#include "engine/kernel/TimeModule.h"
#include "events/AudioEvents.h"
#include "events/ResourceEvent.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PlayerEvents.h"
#include "game/city/BigWorldManager.h"
#include "game/search/GameSceneBase.h"
#include "game/search/GameSkillManager.h"
#include "game/search/SearchNames.h"
#include "main/FindItem.h"
#include "main/MainScreenNavigator.h"
#include "main/ReplyDelay.h"
#include "main/TapBuilding.h"
#include "net/NetworkStatus.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/PointerEvent.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "support/SearchStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;
using namespace EngineCore::EngineCoreEvents;

constexpr size_t listedItems = 6;                        // how many items the HUD lists at a time
static const std::string& reconnectButton = leftButton;  // "try again" in the offline dialog

TEST(Search, FindingAllItemsWins) {
    SearchStage stage;
    // The second search starts after the hidden windows of the first one have been destroyed.
    for (float secondsBefore : {0, 40}) {
        stage.WaitSeconds(secondsBefore);
        stage.Enter(normalScene);
        auto all = MainGameEvents::GetSceneTaskItemEntityList().size();
        ASSERT_GT(all, listedItems);
        EXPECT_EQ(MainGameEvents::GetCurrentFindingEntities().size(), listedItems);
        while (all--) FindItem(stage);
        FindItem(stage);  // must return at once, as nothing is left to find
        stage.WaitFor(resultWindow);
        stage.WaitUntilGone(hud);
        stage.ReturnToMainScreen("Panel_win:Button_continue");
    }
}

TEST(Search, TheProgressBarShowsAnEffectUntilTheListHasANewItem) {
    SearchStage stage;
    stage.Enter(normalScene);
    auto effect = stage.Find(hud, "UI_shouji_zengjia");
    FindItem(stage);
    stage.WaitSeconds(1);  // The list gets its new item after 2 s.
    EXPECT_TRUE(effect->IsActive());
    stage.WaitSeconds(1.5f);
    EXPECT_FALSE(effect->IsActive());
}

TEST(Search, StartsEvenIfItsWindowsLoadLate) {
    SearchStage stage;
    auto getAsset = ResourceEvent::GetAssetEvent;
    std::string lateWindow;
    bool hadHud = false;  // when the search started
    MainGameEvents::OnStartGame += Bind([&] { hadHud = std::ranges::count(stage.Windows(), hud) > 0; });
    ResourceEvent::GetAssetEvent =
        Bind([&](const std::string& name, const ResourceEvent::AssetCallback& loaded,
                 EngineCore::LoadPriority priority) {
            auto load = Bind([=] { getAsset(name, loaded, priority); });
            EngineCore::TimeModule::Instance().SetTimeout(load, name == lateWindow ? 15 : 0);
        });
    for (auto* window : {"UI_sence_ready.prefab", "UI_sence_1.prefab"}) {  // the countdown, the HUD
        lateWindow = window;
        stage.Enter(normalScene);
        EXPECT_TRUE(hadHud) << window << ": the clock must not run without the HUD";
        EXPECT_EQ(MainGameEvents::GetCurrentFindingEntities().size(), listedItems) << window;
        EXPECT_TRUE(stage.Find(hud, "Button_pause")->IsActive()) << window;
        stage.Leave();
        stage.WaitSeconds(35);  // until the hidden windows are destroyed
    }
}

TEST(Search, FindItemWaitsUntilAWindowOverTheSceneCloses) {
    SearchStage stage;
    stage.Enter(normalScene);
    for (auto& item : MainGameEvents::GetCurrentFindingEntities())
        item->SetEntityPosition({0, 0, -3});  // in the middle of the view
    PopUpManager::OpenPopUp({.content = "any text"});
    stage.WaitFor(dialog);
    auto close = Bind([] { UIEvent::HideUIEvent("UI_popup_0.prefab"); });
    EngineCore::TimeModule::Instance().SetTimeout(close, 1);
    FindItem(stage);  // throws if items are left but it can't find one
}

TEST(Search, FindItemReturnsWhenAnOfficerFindsTheItem) {
    SearchStage stage;
    stage.Enter(normalScene);
    for (auto& item : MainGameEvents::GetCurrentFindingEntities())
        item->SetEntityPosition({0, 0, -50});  // behind the camera
    auto letOfficerFindItem = Bind([] { MainGameEvents::AutoPickSceneItems(1); });
    EngineCore::TimeModule::Instance().SetTimeout(letOfficerFindItem, 0.1f);
    FindItem(stage);
    EXPECT_EQ(MainGameEvents::GetFoundTaskItemEntityList().size(), 1u);
}

TEST(Search, DroppedPropsStayInPlaceOnTheScreenWhenTheViewTurns) {
    SearchStage stage;
    stage.Enter(normalScene);
    auto drop = stage.Find(hud, "PickedRandomDropEffect[0]");  // shows the props that an item has dropped
    std::optional<Vec3> itemPosition;                          // of the first item that drops props
    MainGameEvents::OnPickedSceneObject += Bind([&](const Weak<SceneItemEntity>& item) {
        if (!itemPosition && drop->IsActive()) itemPosition = item->EntityPosition();
    });
    while (!itemPosition) FindItem(stage);
    auto itemOnScreen = [&] { return Vec2(Camera::Main()->WorldToScreen(*itemPosition)); };
    auto before = itemOnScreen();
    EXPECT_LT(glm::distance(stage.CentreOf(*drop), before), 2);
    // Swipe so that the view turns towards the middle of the scene, as it may be at an edge.
    float swipe = Camera::Main()->GetTransform()->Forward().x > 0 ? 200.0f : -200.0f;
    stage.Press({500, 300});
    stage.Move({500 + swipe, 300}, 0.3f);
    stage.Release();
    stage.WaitSeconds(0.3f);
    EXPECT_GT(glm::distance(itemOnScreen(), before), 50) << "the view must have turned";
    EXPECT_LT(glm::distance(stage.CentreOf(*drop), before), 2);
}

// EnterBigWorld opens the city. A late reply to the request for a task's reward can call it during a search.
TEST(Search, IgnoresEnterBigWorld) {
    SearchStage stage;
    stage.Enter(normalScene);
    BigWorldManager::Instance().EnterBigWorld();
    stage.WaitSeconds(5);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre(hud));
}

TEST(Search, RepeatsALostRewardRequest) {
    SearchStage stage;
    stage.Enter(normalScene);
    int rewardRequests = 0;
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::SendAsyncMsg = Bind([&](const NetWorkEvents::Request& request) {
        bool isLost = dynamic_cast<const CSSceneRewardRequest*>(request.get()) && ++rewardRequests == 1;
        if (!isLost) send(request);
    });
    ASSERT_TRUE(stage.Until([] {
        MainGameEvents::AutoPickSceneItems(6);
        return SearchStage::CurrentSearch()->CurGameStatus() == GameStatus::GAMEOVER;
    }));
    // The client sends a ping every 4 s. The reply to the next one makes it repeat the request.
    while (rewardRequests < 2) {
        stage.Frame();
        ASSERT_THAT(stage.Windows(), testing::ElementsAre(hud)) << "the HUD must stay until the result opens";
    }
    stage.WaitFor(resultWindow, 4);
    stage.ReturnToMainScreen("Panel_win:Button_continue");
}

// Simulates a server whose disk is full: it only accepts the third request.
TEST(Search, PlayersCanRetryOrGiveUpARewardThatCantBeSaved) {
    SearchStage stage;
    stage.Enter(normalScene);
    int rewardRequests = 0;
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::SendAsyncMsg = Bind([&](const NetWorkEvents::Request& request) {
        bool isReward = dynamic_cast<const CSSceneRewardRequest*>(request.get());
        if (!isReward || ++rewardRequests == 3) return send(request);
        constexpr int32_t cantBeSaved = 98;
        SCSceneRewardResponse refusal;
        refusal.mutable_responsestatus()->set_code(cantBeSaved);
        Receive(refusal);
    });
    auto win = [&] {
        ExpectErrorLine("can't save the reward");
        ASSERT_TRUE(stage.Until([] {
            MainGameEvents::AutoPickSceneItems(6);
            return SearchStage::CurrentSearch()->CurGameStatus() == GameStatus::GAMEOVER;
        }));
    };
    const std::string giveUp = leftButton, retry = rightButton;  // in the dialog about the unsaved reward
    auto answer = [&](const std::string& button) {
        stage.WaitFor(dialog);
        stage.WaitSeconds(10);  // The client must not repeat the request while the dialog is open.
        stage.Tap(dialog, button);
    };
    win();
    ExpectErrorLine("can't save the reward");  // The second request fails, too.
    answer(retry);
    answer(retry);
    stage.WaitFor(resultWindow);
    EXPECT_EQ(rewardRequests, 3);
    EXPECT_TRUE(stage.Find(resultWindow, "Panel_win")->IsActive());
    stage.ReturnToMainScreen("Panel_win:Button_continue");

    stage.Enter(normalScene);
    win();
    answer(giveUp);
    stage.WaitFor(resultWindow);  // Without its reward, the search counts as lost.
    stage.ReturnToMainScreen("Panel_lose:Button_continue");
}

// The player finds the last item during an outage, and then logs in again instead of waiting for the server.
TEST(Search, ASearchThatWasWonOfflineIsRewardedAtTheNextLogin) {
    SearchStage stage;
    auto coins = GlobalInfo::MY_PLAYER_INFO()->Coin();
    stage.Enter(normalScene);
    stage.WaitSeconds(1);
    AllowConnectionErrors();
    stage.server.Stop();
    ASSERT_TRUE(stage.Until([] {
        MainGameEvents::AutoPickSceneItems(6);
        return SearchStage::CurrentSearch()->CurGameStatus() == GameStatus::GAMEOVER;
    }));
    stage.WaitFor(dialog);
    int bagRequests = 0;  // The first one is a part of the login.
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::SendAsyncMsg = Bind([&](const NetWorkEvents::Request& request) {
        if (dynamic_cast<const CSPlayerPropRequest*>(request.get())) ++bagRequests;
        send(request);
    });
    stage.server.Start();
    stage.Tap(dialog, rightButton);  // "Sign in again"
    ReturnToMainScreen(stage);
    EXPECT_TRUE(stage.Until([&] {
        return GlobalInfo::MY_PLAYER_INFO()->Coin() == coins + ConfScene::Get(normalScene)->outputMoney;
    }));
    EXPECT_GT(bagRequests, 1) << "must update the bag after the login, since the reward can contain props";
}

TEST(Search, EverySixthMissCostsFiveSeconds) {
    SearchStage stage;
    stage.Enter(normalScene);
    float before = stage.RemainingTime();
    for (int i = 0; i < 5; ++i) MainGameEvents::OnErrorTouch(/*timeOfTap=*/0, {300, 300});
    EXPECT_EQ(stage.RemainingTime(), before);
    MainGameEvents::OnErrorTouch(/*timeOfTap=*/0, {300, 300});
    EXPECT_EQ(stage.RemainingTime(), before - 5);
}

TEST(Search, EscapePausesAndContinues) {
    SearchStage stage;
    stage.Enter(normalScene);
    Platform::PointerInput::Key(SDLK_ESCAPE, /*modifiers=*/0);
    stage.WaitFor(pauseWindow);
    stage.WaitSeconds(1);
    float before = stage.RemainingTime();
    stage.WaitSeconds(20);
    EXPECT_EQ(stage.RemainingTime(), before);
    Platform::PointerInput::Key(SDLK_ESCAPE, /*modifiers=*/0);
    stage.WaitUntilGone(pauseWindow);
}

TEST(Search, IsLostWhenTheTimeIsUp) {
    SearchStage stage;
    stage.Enter(normalScene);
    stage.SetRemainingTime(3);
    stage.WaitFor(resultWindow, 5);
    EXPECT_TRUE(stage.Find(resultWindow, "Panel_lose")->IsActive());
    stage.ReturnToMainScreen("Panel_lose:Button_continue");
}

TEST(Search, TapsRightAfterTheTimeIsUpDontCloseTheResult) {
    SearchStage stage;
    stage.Enter(normalScene);
    stage.SetRemainingTime(1);
    stage.WaitFor(resultWindow, 5);
    auto tip = stage.CentreOf(*stage.Find(resultWindow, "Panel_lose:Panel_2:Scroll View:Viewport[1]:Image"));
    for (int taps = 0; taps < 3; ++taps) {
        stage.TapAt(tip + Vec2(0, 25 * static_cast<float>(taps % 2)));  // not a double tap
        stage.WaitSeconds(0.15f);
    }
    EXPECT_THAT(stage.Windows(), testing::Contains(resultWindow));
    stage.WaitSeconds(1);
    stage.TapAt(tip);
    stage.WaitUntilGone(resultWindow);
}

// Minimising the game presses the pause button, which is hidden until the player has won a search.
TEST(Search, DoesntCountTheTimeWhileMinimisedWithoutAPauseButton) {
    SearchStage stage;
    stage.Enter(normalScene);
    stage.WaitSeconds(1);
    stage.Find(hud, "Button_pause")->SetActive(false);
    float before = stage.RemainingTime();
    stage.Minimise(true);
    stage.WaitSeconds(300);
    stage.Minimise(false);
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre(hud));
    EXPECT_GT(stage.RemainingTime(), before - 3);
}

TEST(Search, APauseAlsoBlursTheRoomBehindADoor) {
    SearchStage stage;
    stage.Enter(sceneWithDoor);
    auto isBlurred = [] {
        auto effects = Camera::Main()->Owner()->Get<PostEffectBehaviour>();
        return effects && effects->GetPostFX<BlurWithMask>(EffectType::BlurWithMask)->IsApply;
    };
    auto door = Scenes::FindWithTag("sceneDoor");
    stage.TapAt(Vec2(Camera::Main()->WorldToScreen(door->GetTransform()->Position())));
    ASSERT_TRUE(stage.Find(hud, "btnback")->IsActive()) << "the view must show the room behind the door";
    EXPECT_FALSE(isBlurred());
    stage.Tap(hud, "Button_pause");
    stage.WaitFor(pauseWindow);
    EXPECT_TRUE(isBlurred());
    stage.Tap(pauseWindow, "Button_continue");
    stage.WaitUntilGone(pauseWindow);
    EXPECT_FALSE(isBlurred());
}

// The result of a lost search shows tips. Each opens a window that can help, here that of the officers.
TEST(Search, TheContinueButtonReturnsToTheCityTabAndATipOpensItsWindow) {
    SearchStage stage;
    // Leaves the city tab for another one, loses a search there, and taps a button of the result.
    auto lose = [&](const std::string& button) {
        stage.Tap(mainScreen, "Panel_down:grid:Toggle_1");
        stage.WaitFor("UI_archives_1");
        stage.WaitSeconds(1);
        stage.Enter(normalScene);
        MainGameEvents::OnGameOver(GameResult::TIME_OUT);
        stage.WaitFor(resultWindow, 5);
        stage.WaitSeconds(1);
        stage.Tap(resultWindow, button);
        stage.WaitFor(mainScreen, 60);
        stage.WaitSeconds(3);
    };
    using UIEvents::UI_GameEntry_Event::GetCurrentGameEntryUI;
    lose("Panel_lose:Button_continue");
    EXPECT_EQ(GetCurrentGameEntryUI(), "UI_city.prefab");
    const std::string firstTip = "Panel_lose:Panel_2:Scroll View:Viewport[0]";
    lose(firstTip);
    EXPECT_EQ(GetCurrentGameEntryUI(), "UI_Police.prefab");
    EXPECT_TRUE(stage.CanTap("UI_Police", "Panel_down:leftBtn:1")) << "no other window may cover it";
}

// Gives the player "case files", props that the server turns into experience at once. OnExpChanged() then
// makes the client open the level-up window. One case file is enough for level 2, four for level 3.
static void GainExperience(SearchStage& stage, int32_t caseFiles) {
    constexpr int64_t caseFile = 402;
    constexpr int32_t experience = 200;  // of one case file
    stage.AddProp(caseFile, caseFiles);
    PlayerEvents::OnExpChanged(/*continuation=*/{}, caseFiles * experience);
}

TEST(Search, ALevelUpDuringASearchIsShownAfterIt) {
    SearchStage stage;
    constexpr int64_t midnightCoffee = 14;
    stage.AddProp(midnightCoffee, 1);
    stage.Enter(normalScene);
    // Neither a new level nor the use of a prop may open another window.
    GainExperience(stage, /*caseFiles=*/4);
    GameSkillManager::Instance().OnStartSkill(midnightCoffee, /*count=*/1);  // uses the prop
    stage.WaitSeconds(5);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre(hud));
    stage.Leave();
    stage.WaitFor("UI_levelup", 5);
    EXPECT_FALSE(stage.Find("UI_levelup", "btnSure")->IsActive())
        << "the window must have just opened: its button appears later";
}

TEST(Search, ALevelUpWindowThatLoadsDuringASearchIsShownAtTheNextChangeOfExperience) {
    SearchStage stage;
    auto getAsset = ResourceEvent::GetAssetEvent;
    bool isRequested = false;
    ResourceEvent::GetAssetEvent =
        Bind([&](const std::string& name, const ResourceEvent::AssetCallback& loaded,
                 EngineCore::LoadPriority priority) {
            bool isLate = name == "UI_levelup.prefab";
            isRequested |= isLate;
            auto load = Bind([=] { getAsset(name, loaded, priority); });
            EngineCore::TimeModule::Instance().SetTimeout(load, isLate ? 10 : 0);
        });
    GainExperience(stage, /*caseFiles=*/4);
    ASSERT_TRUE(stage.Until([&] { return isRequested; }, 10));
    stage.Enter(normalScene);
    stage.WaitSeconds(15);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre(hud));
    stage.Leave();
    // The loaded window wasn't shown. This event, which also follows each search, opens it again.
    PlayerEvents::OnExpChanged(/*continuation=*/{}, /*experience=*/0);
    stage.WaitFor("UI_levelup", 5);
}

TEST(Search, ALevelUpWindowThatLoadsBehindTheLoadingScreenIsShownAfterTheSearch) {
    SearchStage stage;
    auto getAsset = ResourceEvent::GetAssetEvent;
    std::function<void()> loadLevelUpWindow;  // set once the window is requested
    ResourceEvent::GetAssetEvent =
        Bind([&](const std::string& name, const ResourceEvent::AssetCallback& loaded,
                 EngineCore::LoadPriority priority) {
            auto load = [=] { getAsset(name, loaded, priority); };
            if (name == "UI_levelup.prefab")
                loadLevelUpWindow = load;
            else
                load();
        });
    GainExperience(stage, /*caseFiles=*/1);
    ASSERT_TRUE(stage.Until([&] { return bool(loadLevelUpWindow); }, 10));
    stage.ChooseTeam(normalScene);
    stage.Tap(entryPanel, startButton);
    stage.WaitFor("UI_Loading_1");
    loadLevelUpWindow();
    stage.WaitFor(hud, 20);
    stage.WaitSeconds(10);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre(hud));
    stage.Leave();
    stage.WaitFor("UI_levelup", 20);
}

TEST(Search, QuitReturnsToTheCityEvenIfContinueIsTappedRightAfter) {
    SearchStage stage;
    stage.Enter(normalScene);
    stage.Tap(hud, "Button_pause");
    stage.WaitFor(pauseWindow);
    stage.WaitSeconds(1);
    for (auto* button : {"Button_quit", "Button_continue"})
        stage.TapAt(stage.CentreOf(*stage.Find(pauseWindow, button)));
    stage.WaitFor(mainScreen, 60);
    stage.WaitSeconds(5);
    SceneEvents::OnLeaveScene();           // has no effect in the city
    TapBuilding(stage, /*buildingId=*/2);  // The city still takes taps.
}

TEST(Search, StaysPausedAfterAReconnectUntilThePlayerContinues) {
    AllowErrorLines("ping/ping");
    SearchStage stage;
    stage.Enter(normalScene);
    auto loseConnectionAndReconnect = [&] {
        stage.server.Stop();  // has no effect if the server is already stopped
        stage.WaitFor(dialog, 40);
        stage.server.Start();
        stage.Tap(dialog, reconnectButton);
        stage.WaitUntilGone(dialog);
        stage.WaitSeconds(3);
    };
    stage.Tap(hud, "Button_pause");
    stage.WaitFor(pauseWindow);
    float before = stage.RemainingTime();
    loseConnectionAndReconnect();
    EXPECT_EQ(stage.RemainingTime(), before);

    // The resume request is lost with the connection.
    ExpectErrorLine("scene/resume");
    stage.server.Stop();
    stage.Tap(pauseWindow, "Button_continue");
    loseConnectionAndReconnect();
    EXPECT_EQ(stage.RemainingTime(), before);
    stage.Tap(pauseWindow, "Button_continue");
    stage.WaitUntilGone(pauseWindow);
    stage.WaitSeconds(1);
    EXPECT_LT(stage.RemainingTime(), before);

    // If the player hasn't paused the search, it continues after the reconnect.
    loseConnectionAndReconnect();
    EXPECT_LT(stage.RemainingTime(), before - 3);  // The clock ran for 1 s above, and for 3 s since then.
}

// In an outage, a waiting overlay is shown first, and then the offline dialog loads. A tap on the back button
// at the top of the screen must not stop that: only "try again" in the dialog ends the outage.
TEST(Search, RunsAfterAnOutageInWhichBackWasTapped) {
    SearchStage stage;
    stage.ChooseTeam(normalScene);
    AllowConnectionErrors();
    const std::string waitingOverlay = "UI_Loading_Sync";
    stage.server.Stop();
    stage.WaitFor(waitingOverlay, 60);
    stage.server.Start();
    stage.WaitUntilGone(waitingOverlay);
    stage.TapAt(stage.CentreOf(*stage.Find(banner, "Panel_top:Button_quit")));
    stage.Tap(dialog, reconnectButton);
    stage.WaitUntilGone(dialog);
    stage.WaitSeconds(3);
    stage.Enter(normalScene);
    EXPECT_FALSE(SearchStage::CurrentSearch()->IsPaused());
}

// One request has timed out, and the search starts while the offline dialog is open.
TEST(Search, StaysPausedWhileTheOfflineDialogIsOpen) {
    SearchStage stage;
    stage.ChooseTeam(normalScene);
    stage.WaitSeconds(1);
    SetReplyDelay(/*seconds=*/4);  // so that the dialog opens before the search starts
    stage.Tap(entryPanel, startButton);
    SystemEvents::OnSendingSyncMsgCallback(/*messageId=*/0, EngineCore::NetworkStatus::TIMEOUT);
    stage.WaitFor(dialog);
    auto isRunning = [] {
        return SearchStage::CurrentSearch() &&
               SearchStage::CurrentSearch()->CurGameStatus() == GameStatus::GAMING;
    };
    ASSERT_TRUE(stage.Until(isRunning, 60));
    float before = stage.RemainingTime();
    stage.WaitSeconds(10);
    EXPECT_EQ(stage.RemainingTime(), before);
    stage.Tap(dialog, reconnectButton);
    stage.WaitSeconds(6);
    EXPECT_LT(stage.RemainingTime(), before);
}

TEST(Search, ADoubleClickOnAnItemIsNoMiss) {
    SearchStage stage;
    stage.Enter(normalScene);
    int misses = 0;
    MainGameEvents::OnErrorTouch += Bind([&](float, const Vec2&) { ++misses; });
    auto item = MainGameEvents::GetCurrentFindingEntities().front();
    auto at = BringIntoView(stage, *item);
    ASSERT_TRUE(at);
    for (auto& other : MainGameEvents::GetCurrentFindingEntities()) other->SetCanBePicked(other == item);
    stage.TapAt(*at);
    stage.WaitSeconds(0.4f);
    stage.TapAt(*at + Vec2(3, 0));  // the second click of a slow double click
    EXPECT_TRUE(MainGameEvents::IsSceneItemFound(item->EntityId));
    EXPECT_EQ(misses, 0);
    stage.WaitSeconds(1);
    // Where there is no item to pick, each of several quick taps is a miss.
    for (auto& other : MainGameEvents::GetSceneTaskItemEntityList())
        static_cast<SceneItemEntity&>(*other).SetCanBePicked(false);
    for (int taps = 0; taps < 3; ++taps) stage.TapAt(*at);
    EXPECT_EQ(misses, 3);
}

TEST(Search, TheSecondClickOfADoubleClickDoesNothingAtADoor) {
    SearchStage stage;
    stage.Enter(sceneWithDoor);
    int misses = 0;
    MainGameEvents::OnErrorTouch += Bind([&](float, const Vec2&) { ++misses; });
    // The room behind the door may have an item at the same place.
    for (auto& item : MainGameEvents::GetSceneTaskItemEntityList())
        static_cast<SceneItemEntity&>(*item).SetCanBePicked(false);
    auto door = Scenes::FindWithTag("sceneDoor");
    Vec2 onDoor(Camera::Main()->WorldToScreen(door->GetTransform()->Position()));
    SearchStage::CurrentSearch()->ExpectDoubleClick(onDoor);  // called when an item in front of it was found
    stage.TapAt(onDoor);
    EXPECT_TRUE(door->IsActive()) << "must stay closed";
    stage.WaitSeconds(1);
    for (int clicks = 0; clicks < 2; ++clicks) stage.TapAt(onDoor);
    EXPECT_FALSE(door->IsActive()) << "must be open";
    EXPECT_EQ(misses, 0);
}

// A reply without a time limit means 0 s.
TEST(Search, WithoutTimeIsLostAtOnce) {
    SearchStage stage;
    SCSceneEnterResponse search;
    search.add_taskexhibits(10001);  // a teapot to find
    SceneModule::Instance()->TryCreateGameScene(normalScene);
    Receive(search);
    stage.WaitFor(resultWindow, 30);
    EXPECT_TRUE(stage.Find(resultWindow, "Panel_lose")->IsActive());
}

TEST(Search, RestartsItsMusicWhenTheMusicIsSwitchedOn) {
    SearchStage stage;
    stage.Enter(normalScene);
    stage.Tap(hud, "Button_pause");
    stage.WaitFor(pauseWindow);
    std::vector<std::string> startedMusic;
    auto play = AudioEvents::AddAndPlayMusic;
    AudioEvents::AddAndPlayMusic = Bind([&](const EngineCore::PlayAudioInfo& info) {
        startedMusic.push_back(info.Name);
        return play(info);
    });
    const std::string musicToggle = "Toggle_1", soundToggle = "Toggle_2";
    stage.Tap(pauseWindow, musicToggle);
    stage.WaitSeconds(1);
    stage.Tap(pauseWindow, musicToggle);
    stage.WaitSeconds(1);
    ASSERT_FALSE(startedMusic.empty());
    EXPECT_EQ(startedMusic.back(), ConfSound::Get("Game_01")->SoundPath);
    EXPECT_TRUE(GlobalInfo::Enable_Music());
    stage.Tap(pauseWindow, soundToggle);
    EXPECT_TRUE(GlobalInfo::Enable_Music());
    EXPECT_FALSE(GlobalInfo::Enable_Sound());
}

TEST(Search, EndsWithTheSession) {
    SearchStage stage;
    stage.Enter(normalScene);
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    // If the search went on, it would end in this time and show its result.
    stage.WaitSeconds(SearchStage::CurrentSearch() ? stage.RemainingTime() + 5 : 5);
    EXPECT_FALSE(SearchStage::CurrentSearch());
    for (auto& window : stage.Windows()) EXPECT_NE(window, resultWindow);
}
