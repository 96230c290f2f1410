// Searches from the first find to the result.
#include <SDL2/SDL_keycode.h>
#include <gmock/gmock.h>

#include <optional>

#include "client/services/PopUpManager.h"
#include "client/session/GameRoot.h"
#include "client/session/GlobalInfo.h"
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
#include "main/FindItem.h"
#include "main/ReplyDelay.h"
#include "main/TapBuilding.h"
#include "net/MessageHandler.h"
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

TEST(Search, FindingAllItemsWins) {
    SearchStage stage;
    for (float secondsBefore : {0, 40}) {
        stage.Run(secondsBefore);
        stage.Enter(10101);
        auto all = MainGameEvents::GetSceneTaskItemEntityList().size();
        ASSERT_GT(all, 6u);
        EXPECT_EQ(MainGameEvents::GetCurrentFindingEntities().size(), 6u);
        while (all--) FindItem(stage);
        FindItem(stage);  // Returns at once if nothing is left to find.
        stage.WaitFor("UI_sence_win");
        stage.WaitUntilGone("UI_sence_1");
        stage.ReturnToMainScreen("Panel_win:Button_continue");
    }
}

TEST(Search, TheProgressEffectIsShownUntilTheSlotIsRefilled) {
    SearchStage stage;
    stage.Enter(10101);
    auto shine = stage.Find("UI_sence_1", "UI_shouji_zengjia");
    FindItem(stage);
    stage.Run(1);
    EXPECT_TRUE(shine->IsActive());
    stage.Run(1.5f);
    EXPECT_FALSE(shine->IsActive());
}

TEST(Search, StartsEvenIfItsWindowsLoadLate) {
    SearchStage stage;
    auto get = ResourceEvent::GetAssetEvent;
    std::string late;
    bool hasList = false;
    MainGameEvents::OnStartGame +=
        Bind(nullptr, [&] { hasList = std::ranges::count(stage.Windows(), "UI_sence_1") > 0; });
    ResourceEvent::GetAssetEvent =
        Bind(nullptr, [&](const std::string& name, const ResourceEvent::AssetCallback& loaded,
                          EngineCore::LoadPriority priority) {
            auto load = Bind(nullptr, [=] { get(name, loaded, priority); });
            EngineCore::TimeModule::Instance().SetTimeout(load, name == late ? 15 : 0);
        });
    for (auto* window : {"UI_sence_ready.prefab", "UI_sence_1.prefab"}) {
        late = window;
        stage.Enter(10101);
        EXPECT_TRUE(hasList) << window << ": the clock must not run without the HUD";
        EXPECT_EQ(MainGameEvents::GetCurrentFindingEntities().size(), 6u) << window;
        EXPECT_TRUE(stage.Find("UI_sence_1", "Button_pause")->IsActive()) << window;
        stage.Leave();
        stage.Run(35);  // until the hidden windows are destroyed
    }
}

TEST(Search, FindThingWaitsUntilAWindowOverTheSceneCloses) {
    SearchStage stage;
    stage.Enter(10101);
    for (auto& thing : MainGameEvents::GetCurrentFindingEntities())
        thing->SetEntityPosition({0, 0, -3});  // in the middle of the view
    PopUpManager::OpenPopUp({.content = "friend_full"});
    stage.WaitFor("UI_popup_0");
    auto close = Bind(nullptr, [] { UIEvent::HideUIEvent("UI_popup_0.prefab"); });
    EngineCore::TimeModule::Instance().SetTimeout(close, 1);
    FindItem(stage);
}

TEST(Search, FindThingReturnsWhenAnOfficerFindsTheItem) {
    SearchStage stage;
    stage.Enter(10101);
    for (auto& thing : MainGameEvents::GetCurrentFindingEntities())
        thing->SetEntityPosition({0, 0, -50});  // behind the camera
    auto officer = Bind(nullptr, [] { MainGameEvents::AutoPickSceneItems(1); });
    EngineCore::TimeModule::Instance().SetTimeout(officer, 0.1f);
    FindItem(stage);
    EXPECT_EQ(MainGameEvents::GetFoundTaskItemEntityList().size(), 1u);
}

TEST(Search, DroppedPropsStayWhereTheItemWasOnTheScreen) {
    SearchStage stage;
    stage.Enter(10101);
    auto drop = stage.Find("UI_sence_1", "PickedRandomDropEffect[0]");
    std::optional<Vec3> place;
    MainGameEvents::OnPickedSceneObject += Bind(nullptr, [&](const Weak<SceneItemEntity>& found) {
        if (!place && drop->IsActive()) place = found->EntityPosition();
    });
    while (!place) FindItem(stage);
    auto onScreen = [&] { return Vec2(Camera::Main()->WorldToScreen(*place)); };
    auto before = onScreen();
    EXPECT_LT(glm::distance(stage.CentreOf(*drop), before), 2);
    float way = Camera::Main()->GetTransform()->Forward().x > 0 ? 200.0f : -200.0f;  // towards the middle
    stage.Press({500, 300});
    stage.Move({500 + way, 300}, 0.3f);
    stage.Release();
    stage.Run(0.3f);
    EXPECT_GT(glm::distance(onScreen(), before), 50) << "the view has turned";
    EXPECT_LT(glm::distance(stage.CentreOf(*drop), before), 2);
}

// Replies to claimed task rewards call EnterBigWorld, and can arrive late.
TEST(Search, IgnoresEnterBigWorld) {
    SearchStage stage;
    stage.Enter(10101);
    BigWorldManager::Instance().EnterBigWorld();
    stage.Run(5);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre("UI_sence_1"));
}

TEST(Search, RepeatsALostRewardRequest) {
    SearchStage stage;
    stage.Enter(10101);
    int asked = 0;
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::SendAsyncMsg = Bind(nullptr, [&](const NetWorkEvents::Request& request) {
        bool isLost = dynamic_cast<const CSSceneRewardRequest*>(request.get()) && ++asked == 1;
        if (!isLost) send(request);
    });
    ASSERT_TRUE(stage.Until([] {
        MainGameEvents::AutoPickSceneItems(6);
        return SearchStage::Search()->CurGameStatus() == GameStatus::GAMEOVER;
    }));
    while (asked < 2) {  // with the next ping, every 4 s
        stage.Frame();
        ASSERT_THAT(stage.Windows(), testing::ElementsAre("UI_sence_1"))
            << "the HUD stays until the result opens";
    }
    stage.WaitFor("UI_sence_win", 4);
    stage.ReturnToMainScreen("Panel_win:Button_continue");
}

// The server's disk is full: it can't save the reward until there is space.
TEST(Search, PlayersCanRetryOrGiveUpARewardThatCantBeSaved) {
    SearchStage stage;
    stage.Enter(10101);
    int asked = 0;
    auto send = NetWorkEvents::SendAsyncMsg;
    NetWorkEvents::SendAsyncMsg = Bind(nullptr, [&](const NetWorkEvents::Request& request) {
        if (!dynamic_cast<const CSSceneRewardRequest*>(request.get()) || ++asked == 3) return send(request);
        auto refused = std::make_shared<SCSceneRewardResponse>();
        refused->mutable_responsestatus()->set_code(98);
        EngineCore::MessageHandler::Call(1104, refused);
    });
    auto win = [&] {
        ExpectErrorLine("can't write down");
        ASSERT_TRUE(stage.Until([] {
            MainGameEvents::AutoPickSceneItems(6);
            return SearchStage::Search()->CurGameStatus() == GameStatus::GAMEOVER;
        }));
    };
    auto answer = [&](const char* button) {
        stage.WaitFor("UI_popup_0");
        stage.Run(10);
        stage.Tap("UI_popup_0", button);
    };
    win();
    ExpectErrorLine("can't write down");
    answer("Panel_use:two:btn1");
    answer("Panel_use:two:btn1");
    stage.WaitFor("UI_sence_win");
    EXPECT_EQ(asked, 3);
    EXPECT_TRUE(stage.Find("UI_sence_win", "Panel_win")->IsActive());
    stage.ReturnToMainScreen("Panel_win:Button_continue");

    stage.Enter(10101);
    win();
    answer("Panel_use:two:btn0");
    stage.WaitFor("UI_sence_win");
    stage.ReturnToMainScreen("Panel_lose:Button_continue");
}

TEST(Search, TheClockSubtractsPenaltiesStopsInAPauseAndEndsTheSearch) {
    SearchStage stage;
    stage.Enter(10101);
    auto left = [] { return SearchStage::Search()->GameTimer()->RemainTime(); };
    float before = left();
    for (int i = 0; i < 5; ++i) MainGameEvents::OnErrorTouch(0, {300, 300});
    EXPECT_EQ(left(), before);
    MainGameEvents::OnErrorTouch(0, {300, 300});
    EXPECT_EQ(left(), before - 5);

    Platform::PointerInput::Key(SDLK_ESCAPE, 0);
    stage.WaitFor("UI_sence_pause");
    stage.Run(1);
    before = left();
    stage.Run(20);
    EXPECT_EQ(left(), before);
    Platform::PointerInput::Key(SDLK_ESCAPE, 0);
    stage.WaitUntilGone("UI_sence_pause");

    MainGameEvents::AddGameTime(true, 3 - left());
    stage.WaitFor("UI_sence_win", 5);
    EXPECT_TRUE(stage.Find("UI_sence_win", "Panel_lose")->IsActive());
    stage.ReturnToMainScreen("Panel_lose:Button_continue");
}

// There is no pause button before the first search is won, so minimising can't pause the search.
TEST(Search, DoesntCountTheTimeWhileMinimisedWithoutAPauseButton) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Run(1);
    stage.Find("UI_sence_1", "Button_pause")->SetActive(false);
    float before = SearchStage::Search()->GameTimer()->RemainTime();
    stage.Minimise(true);
    stage.Run(300);
    stage.Minimise(false);
    stage.Run(1);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre("UI_sence_1"));
    EXPECT_GT(SearchStage::Search()->GameTimer()->RemainTime(), before - 3);
}

TEST(Search, APauseBlursTheSceneAlsoBehindADoor) {
    SearchStage stage;
    stage.Enter(10141);
    auto isHidden = [] {
        auto effects = Camera::Main()->Owner()->Get<PostEffectBehaviour>();
        return effects && effects->GetPostFX<BlurWithMask>(EffectType::BlurWithMask)->IsApply;
    };
    stage.TapAt(
        Vec2(Camera::Main()->WorldToScreen(Scenes::FindWithTag("sceneDoor")->GetTransform()->Position())));
    ASSERT_TRUE(stage.Find("UI_sence_1", "btnback")->IsActive());
    EXPECT_FALSE(isHidden());
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    EXPECT_TRUE(isHidden());
    stage.Tap("UI_sence_pause", "Button_continue");
    stage.WaitUntilGone("UI_sence_pause");
    EXPECT_FALSE(isHidden());
}

TEST(Search, ResultReturnsToTheCityTabOrToTheWindowOfATip) {
    SearchStage stage;
    auto lose = [&](const std::string& button) {
        stage.Tap("UI_mainpanel_1", "Panel_down:grid:Toggle_1");
        stage.WaitFor("UI_archives_1");
        stage.Run(1);
        stage.Enter(10101);
        MainGameEvents::OnGameOver(GameResult::TIME_OUT);
        stage.WaitFor("UI_sence_win", 5);
        stage.Run(1);
        stage.Tap("UI_sence_win", button);
        stage.WaitFor("UI_mainpanel_1", 60);
        stage.Run(3);
    };
    using UIEvents::UI_GameEntry_Event::GetCurrentGameEntryUI;
    lose("Panel_lose:Button_continue");
    EXPECT_EQ(GetCurrentGameEntryUI(), "UI_city.prefab");
    lose("Panel_lose:Panel_2:Scroll View:Viewport[0]");
    EXPECT_EQ(GetCurrentGameEntryUI(), "UI_Police.prefab");
    EXPECT_TRUE(stage.CanTap("UI_Police", "Panel_down:leftBtn:1"));
}

TEST(Search, ALevelUpDuringASearchIsShownAfterIt) {
    SearchStage stage;
    constexpr int64_t midnightCoffee = 14, caseFile = 402;
    stage.GetProp(midnightCoffee, 1);
    stage.Enter(10101);
    stage.GetProp(caseFile, 4);
    PlayerEvents::OnExpChanged({}, 800);
    GameSkillManager::Instance().OnStartSkill(midnightCoffee, 1);
    stage.Run(5);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre("UI_sence_1"));
    stage.Leave();
    stage.WaitFor("UI_levelup", 5);
    EXPECT_FALSE(stage.Find("UI_levelup", "btnSure")->IsActive()) << "the window has just opened";
}

TEST(Search, ALevelUpWindowThatLoadsDuringTheSearchIsShownAfterIt) {
    SearchStage stage;
    constexpr int64_t caseFile = 402;
    auto get = ResourceEvent::GetAssetEvent;
    bool isAsked = false;
    ResourceEvent::GetAssetEvent =
        Bind(nullptr, [&](const std::string& name, const ResourceEvent::AssetCallback& loaded,
                          EngineCore::LoadPriority priority) {
            bool isLate = name == "UI_levelup.prefab";
            isAsked |= isLate;
            auto load = Bind(nullptr, [=] { get(name, loaded, priority); });
            EngineCore::TimeModule::Instance().SetTimeout(load, isLate ? 10 : 0);
        });
    stage.GetProp(caseFile, 4);
    PlayerEvents::OnExpChanged({}, 800);
    ASSERT_TRUE(stage.Until([&] { return isAsked; }, 10));
    stage.Enter(10101);
    stage.Run(15);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre("UI_sence_1"));
    stage.Leave();
    PlayerEvents::OnExpChanged({}, 0);
    stage.WaitFor("UI_levelup", 5);
}

TEST(Search, ALevelUpWindowThatLoadsBehindTheLoadingScreenIsShownAfterTheSearch) {
    SearchStage stage;
    constexpr int64_t caseFile = 402;
    auto get = ResourceEvent::GetAssetEvent;
    std::function<void()> arrive;
    ResourceEvent::GetAssetEvent =
        Bind(nullptr, [&](const std::string& name, const ResourceEvent::AssetCallback& loaded,
                          EngineCore::LoadPriority priority) {
            auto load = [=] { get(name, loaded, priority); };
            if (name == "UI_levelup.prefab")
                arrive = load;
            else
                load();
        });
    stage.GetProp(caseFile, 1);
    PlayerEvents::OnExpChanged({}, 200);
    ASSERT_TRUE(stage.Until([&] { return bool(arrive); }, 10));
    stage.ChooseTeam(10101);
    stage.Tap("UI_start_1", "Button_action");
    stage.WaitFor("UI_Loading_1");
    arrive();
    stage.WaitFor("UI_sence_1", 20);
    stage.Run(10);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre("UI_sence_1"));
    stage.Leave();
    stage.WaitFor("UI_levelup", 20);
}

TEST(Search, QuitReturnsToTheCityEvenIfContinueIsTappedRightAfter) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    stage.Run(1);
    for (auto* button : {"Button_quit", "Button_continue"})
        stage.TapAt(stage.CentreOf(*stage.Find("UI_sence_pause", button)));
    stage.WaitFor("UI_mainpanel_1", 60);
    stage.Run(5);
    SceneEvents::OnLeaveScene();  // has no effect in the city
    TapBuilding(stage, 2);
}

TEST(Search, StaysPausedAfterAReconnectUntilThePlayerContinues) {
    AllowErrorLines("ping/ping");
    SearchStage stage;
    stage.Enter(10101);
    auto left = [] { return SearchStage::Search()->GameTimer()->RemainTime(); };
    auto loseTheLine = [&] {
        stage.server.Stop();
        stage.WaitFor("UI_popup_0", 40);
        stage.server.Start();
        stage.Tap("UI_popup_0", "Panel_use:two:btn0");
        stage.WaitUntilGone("UI_popup_0");
        stage.Run(3);
    };
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    float before = left();
    loseTheLine();
    EXPECT_EQ(left(), before);

    // The resume request is lost with the connection.
    ExpectErrorLine("scene/resume");
    stage.server.Stop();
    stage.Tap("UI_sence_pause", "Button_continue");
    loseTheLine();
    EXPECT_EQ(left(), before);
    stage.Tap("UI_sence_pause", "Button_continue");
    stage.WaitUntilGone("UI_sence_pause");
    stage.Run(1);
    EXPECT_LT(left(), before);

    // If the player hadn't paused, the search continues after the reconnect.
    loseTheLine();
    EXPECT_LT(left(), before - 3);
}

// The player taps the back button while the offline dialog still loads. It must open anyway: only this dialog
// ends the outage.
TEST(Search, RunsAfterAnOutageInWhichBackWasTapped) {
    SearchStage stage;
    stage.ChooseTeam(10101);
    AllowConnectionErrors();
    stage.server.Stop();
    stage.WaitFor("UI_Loading_Sync", 60);
    stage.server.Start();
    stage.WaitUntilGone("UI_Loading_Sync");
    stage.TapAt(stage.CentreOf(*stage.Find("UI_mainpanel_toparea", "Panel_top:Button_quit")));
    stage.Tap("UI_popup_0", "Panel_use:two:btn0");
    stage.WaitUntilGone("UI_popup_0");
    stage.Run(3);
    stage.Enter(10101);
    EXPECT_FALSE(SearchStage::Search()->IsPaused());
}

// One request has timed out, and the search starts while the offline dialog is open.
TEST(Search, StaysPausedWhileTheOfflineDialogIsOpen) {
    SearchStage stage;
    stage.ChooseTeam(10101);
    stage.Run(1);
    SetReplyDelay(4);
    stage.Tap("UI_start_1", "Button_action");
    SystemEvents::OnSendingSyncMsgCallback(0, EngineCore::NetworkStatus::TIMEOUT);
    stage.WaitFor("UI_popup_0");
    auto isRunning = [] {
        return SearchStage::Search() && SearchStage::Search()->CurGameStatus() == GameStatus::GAMING;
    };
    ASSERT_TRUE(stage.Until(isRunning, 60));
    auto left = [] { return SearchStage::Search()->GameTimer()->RemainTime(); };
    float before = left();
    stage.Run(10);
    EXPECT_EQ(left(), before);
    stage.Tap("UI_popup_0", "Panel_use:two:btn0");
    stage.Run(6);
    EXPECT_LT(left(), before);
}

TEST(Search, EveryTapThatFindsNothingIsAMissButTheSecondClickOnAFind) {
    SearchStage stage;
    stage.Enter(10101);
    int misses = 0;
    MainGameEvents::OnErrorTouch += Bind(nullptr, [&](float, const Vec2&) { ++misses; });
    auto thing = MainGameEvents::GetCurrentFindingEntities().front();
    auto at = LookFor(stage, *thing);
    ASSERT_TRUE(at);
    for (auto& other : MainGameEvents::GetCurrentFindingEntities()) other->SetCanBePicked(other == thing);
    stage.TapAt(*at);
    stage.TapAt(*at + Vec2(3, 0));
    EXPECT_TRUE(MainGameEvents::IsSceneItemFound(thing->EntityId));
    EXPECT_EQ(misses, 0);
    stage.Run(0.5f);
    for (auto& other : MainGameEvents::GetSceneTaskItemEntityList())
        static_cast<SceneItemEntity&>(*other).SetCanBePicked(false);
    for (int taps = 0; taps < 3; ++taps) stage.TapAt(*at);
    EXPECT_EQ(misses, 3);
}

TEST(Search, WithoutTimeIsLostAtOnce) {
    SearchStage stage;
    SCSceneEnterResponse room;
    room.add_taskexhibits(10001);
    SceneModule::Instance()->TryCreateGameScene(10101);
    Receive(room);
    stage.WaitFor("UI_sence_win", 30);
    EXPECT_TRUE(stage.Find("UI_sence_win", "Panel_lose")->IsActive());
}

TEST(Search, RestartsItsMusicWhenTheMusicIsSwitchedOn) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    std::vector<std::string> begun;
    auto play = AudioEvents::AddAndPlayMusic;
    AudioEvents::AddAndPlayMusic = Bind(nullptr, [&](const EngineCore::PlayAudioInfo& info) {
        begun.push_back(info.Name);
        return play(info);
    });
    stage.Tap("UI_sence_pause", "Toggle_1");
    stage.Run(1);
    stage.Tap("UI_sence_pause", "Toggle_1");
    stage.Run(1);
    ASSERT_FALSE(begun.empty());
    EXPECT_EQ(begun.back(), ConfSound::Get("Game_01")->SoundPath);
    EXPECT_TRUE(GlobalInfo::Enable_Music());
    stage.Tap("UI_sence_pause", "Toggle_2");
    EXPECT_TRUE(GlobalInfo::Enable_Music());
    EXPECT_FALSE(GlobalInfo::Enable_Sound());
}

TEST(Search, EndsWithTheSession) {
    SearchStage stage;
    stage.Enter(10101);
    GameRoot::Instance()->GameFSM().GotoState(ClientFSM::LOGIN);
    stage.Run(SearchStage::Search() ? SearchStage::Search()->GameTimer()->RemainTime() + 5 : 5);
    EXPECT_FALSE(SearchStage::Search());
    for (auto& window : stage.Windows()) EXPECT_NE(window, "UI_sence_win");
}
