// Steps and preconditions of the tutorial's guides ("Guid" in names). A guide starts its first steps once all
// its preconditions hold. Each step starts the next ones when it ends. "Scene" in the names of steps stands
// for a search, the game in which the player looks for items against the clock.
//
// stage.Step(name, parameters, next steps) creates a step or a precondition, and PlayGuide() starts a guide.
// Two steps are only for tests: Mark(name) records its name in stage.marks, which shows that the step before
// it has ended. Wait(name) ends with stage.Signal(name), which records the name, too.
#include <gmock/gmock.h>

#include "client/player/PlayerInfoManager.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/AchievementTables.h"
#include "config/tables/OfficerTables.h"
#include "config/tables/StoryTables.h"
#include "events/InputEvent.h"
#include "events/UIEvent.h"
#include "events/game/BigWorldEvents.h"
#include "events/game/EnterEvents.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/LoadingEvents.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/RedPointEvents.h"
#include "events/game/SkillEvents.h"
#include "events/game/StoryEvents.h"
#include "game/common/GameEntryCommonManager.h"
#include "game/guide/GuideStage.h"
#include "game/scenes/Entities.h"
#include "game/story/Tasks.h"
#include "platform/pointer/Gestures.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "ui/toolkit/Tweens.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace EngineCore;
using namespace GameEvents;
using Platform::Bind;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {

// A window for the steps to open, close and change.
const std::string guidedWindow = "test_guided.prefab";
// Guides call OnGuidShow() to make a window hide some controls. The type tells the window which ones.
std::vector<int> hideTypes;  // the types of all these calls
class GuidedWindow final : public UILogicBase {
    void OnGuidShow(int type) override { hideTypes.push_back(type); }
};
REGISTER_WINDOW(GuidedWindow, "test_guided.prefab")

struct Steps : testing::Test {
    GuideStage stage;
    Platform::Ref<SceneObject> window = stage.CreateWindowPrefab(guidedWindow, /*order=*/500);

    // Keeps the guides from opening their overlay window, which isn't needed here.
    Steps() { EngineCoreEvents::UIEvent::ShowUIEvent = {}; }

    void Open(const std::string& name = guidedWindow) {
        EngineCoreEvents::UIEvent::ShowUIEventWithParam({.UIName = name});
        stage.WaitSeconds(0.1f);
    }
    void Close() {
        EngineCoreEvents::UIEvent::HideUIEvent(guidedWindow);
        stage.WaitSeconds(0.1f);
    }
    void PlayGuide(const std::vector<int64_t>& firstSteps, const std::vector<int64_t>& preconditions = {}) {
        stage.Guide(/*id=*/1, /*group=*/3, firstSteps, preconditions);
        stage.Load();
    }
    // Plays a guide with one step, and marks "done" when it ends.
    void PlayStep(const std::string& name, const std::vector<std::string>& params = {}) {
        PlayGuide({stage.Step(name, params, {stage.Mark("done")})});
    }
    bool IsDone() const { return !stage.marks.empty(); }
    // What the client saves on the server once all guides of group 3 are complete: bit 3 of the progress.
    const std::string group3Done = "8";
    template <class Request>
    int CountSent() const {
        return static_cast<int>(std::count_if(
            stage.requests.begin(), stage.requests.end(),
            [](auto& request) { return dynamic_cast<const Request*>(request.get()) != nullptr; }));
    }
};

TEST_F(Steps, EndWhenTheirEventOccurs) {
    stage.Guide(100, 3, {stage.Wait("one"), stage.Wait("two")});  // for "ProgressComplete" below
    struct Case {
        std::string name;
        std::vector<std::string> params;
        std::function<void()> notEnough, awaitedEvent;  // Only the second one must end the step.
    } cases[] = {
        {"SceneStart", {}, [] {}, [] { MainGameEvents::OnStartGame(); }},
        {"SkillComplete",
         {"7"},
         [] { Skill_Event::OnSkillFinish(8); },
         [] { Skill_Event::OnSkillFinish(7); }},
        {"FrameItemOpen",
         {"UI_store_1.prefab", "btnBlackMarket"},
         [] { UI_Guid_Event::OnOnpenFrame("UI_store_1.prefab", "btnCoin"); },
         [] { UI_Guid_Event::OnOnpenFrame("UI_store_1.prefab", "btnBlackMarket"); }},
        {"GameEntryUIOpen",
         {"UI_bag_1.prefab"},
         [] { UIEvents::UI_GameEntry_Event::OnGameEntryOpen("UI_city.prefab"); },
         [] { UIEvents::UI_GameEntry_Event::OnGameEntryOpen("UI_bag_1.prefab"); }},
        {"MainBannerUnLock", {"3"}, [] {}, [] { UI_Guid_Event::OnMainIconUnLockComplete(3); }},
        {"ProgressComplete",
         {"100", "4711"},  // Guide 100 needs both signals. There is no guide 4711, so it counts as complete.
         [this] { stage.Signal("one"); },
         [this] { stage.Signal("two"); }},
        {"TaskComplete",
         {"5"},
         [] { Receive(SCGetAllRewardedTasksResponse()); },
         [] {
             auto row = ConfTask{.id = 5};
             TaskEvents::OnReceiveTask(Platform::Make<TaskBase>(row));  // The player got the task's reward.
         }},
        {"TaskComplete",
         {"6"},
         [] { Receive(SCGetAllRewardedTasksResponse()); },
         [] {
             SCGetAllRewardedTasksResponse rewarded;
             rewarded.add_tasks(6);
             Receive(rewarded);
         }},
        {"OfficerHired",
         {},
         [] { Receive(SCOfficerCombineResponse()); },
         [] {
             SCOfficerCombineResponse hired;
             hired.set_result(1);  // success
             Receive(hired);
         }},
        {"DelayTime", {"2"}, [this] { stage.WaitSeconds(1.9f); }, [this] { stage.WaitSeconds(0.2f); }},
        {"FuncFrameOpen", {guidedWindow}, [this] { stage.WaitSeconds(0.1f); }, [this] { Open(); }},
        {"FrameCloseListener", {guidedWindow}, [this] { Open(); }, [this] { Close(); }},
    };
    int64_t id = 0;
    for (auto& c : cases) stage.Guide(++id, 3, {stage.Step(c.name, c.params, {stage.Mark(c.name)})});
    stage.Load();
    EXPECT_THAT(stage.marks, IsEmpty());
    for (auto& c : cases) {
        c.notEnough();
        EXPECT_THAT(stage.marks, Not(Contains(c.name)));
        c.awaitedEvent();
        EXPECT_THAT(stage.marks, Contains(c.name));
        stage.marks.clear();
    }
}

TEST_F(Steps, StartGuidesWhenTheirConditionsHold) {
    stage.Guide(100, 4, {stage.Wait("other guide")});  // complete after this signal
    struct Case {
        std::string name;
        std::vector<std::string> params;
        std::function<void()> fulfil;
        float delay = 0;  // until the guide starts, in seconds
    } cases[] = {{"PreFuncId", {"100"}, [this] { stage.Signal("other guide"); }},
                 {"FrameOpen", {"0.5", guidedWindow}, [this] { Open(); }, 0.5f},
                 // Holds if the window is open, as it is since the last case, and then calls OnGuidShow(1).
                 {"PreHideNode", {guidedWindow, "1"}, [] {}},
                 {"MainUIMoveOver",
                  {"0.5"},
                  [] {  // The main screen and the bar above it have slid in.
                      GameEntryCommonManager::Instance().MainUITweenerOver();
                      GameEntryCommonManager::Instance().TopareaTweenerOver();
                  },
                  0.5f},
                 // This one waits for the end of a loading screen.
                 {"PreProgressComplete", {"0.5"}, [] { UIEvents::UI_Loading_Event::OnLoadingOver(); }, 0.5f}};
    int64_t id = 0;
    for (auto& c : cases) stage.Guide(++id, 3, {stage.Mark(c.name)}, {stage.Step(c.name, c.params)});
    stage.Load();
    EXPECT_THAT(stage.marks, IsEmpty());
    for (auto& c : cases) {
        c.fulfil();
        stage.TryToStartGuides();
        if (c.delay > 0) {
            stage.WaitSeconds(c.delay - 0.15f);  // Open() has already waited 0.1 s.
            EXPECT_THAT(stage.marks, Not(Contains(c.name)));
            stage.WaitSeconds(0.2f);
        }
        EXPECT_THAT(stage.marks, Contains(c.name));
    }
    EXPECT_THAT(hideTypes, ElementsAre(1)) << "\"PreHideNode\" must pass its parameter on";
}

// Guides try to start whenever a window opens, and in TryToStartGuides(). The end of a loading screen only
// counts for the next try.
TEST_F(Steps, NeedAllConditionsInOneTry) {
    PlayGuide({stage.Mark("started")},
              {stage.Step("PreProgressComplete", {"0"}), stage.Step("FrameOpen", {"0", guidedWindow})});
    UIEvents::UI_Loading_Event::OnLoadingOver();
    stage.TryToStartGuides();  // The window is still closed.
    Open();
    EXPECT_FALSE(IsDone());
    UIEvents::UI_Loading_Event::OnLoadingOver();
    stage.TryToStartGuides();
    EXPECT_TRUE(IsDone());
}

TEST_F(Steps, UpdateTheMainScreen) {
    std::vector<std::string> events;
    auto record = [&](auto... values) { events.push_back(Platform::Join(values...)); };
    BigWorld_Event::OnShowBuildTopUI =
        Bind([&](int64_t building, const std::string& node) { record("show ", building, " ", node); });
    BigWorld_Event::OnHideBuidTopUI =
        Bind([&](int64_t building, const std::string& node) { record("hide ", building, " ", node); });
    UI_Guid_Event::OnMainIcon = Bind([&](const std::vector<GuidNewMainIconData>& icons) {
        for (auto& icon : icons)
            record(icon.IconName, " ", icon.IconIndex, icon.IsUnLock ? " unlocked " : " locked ",
                   icon.IconType);
    });
    stage.Guide(
        1, 3,
        {stage.Step("ShowBuildTop", {"2", "harbour", "1"}), stage.Step("ShowBuildTop", {"2", "harbour", "0"}),
         // Each icon has three parameters: name, index and type.
         stage.Step("LoadMainIcon",
                    {"city", "0", "0", "bag.png", "3", "0", "coins", "8", "1", "x", "11", "0"})});
    // The saved progress has one bit for each group of guides. The group about the bag is done, which unlocks
    // the bag's icon. The city's icon is always unlocked.
    stage.Load(1 << static_cast<int>(Lesson::Bag));
    EXPECT_THAT(events, ElementsAre("show 2 harbour", "hide 2 harbour", "city.png 0 unlocked 0",
                                    "bag.png 3 unlocked 0", "coins.png 8 locked 1", "x.png 11 locked 0"));
}

// A guide whose steps all start when the window opens. "BannerOpen" shows "root": an animation of "drop"
// plays, then one of "mask", and then "mask" is hidden. "OpenByAlpha" fades in "picture" and shows "plain",
// which has no image to fade.
struct Reveal : Steps {
    Reveal() {
        auto addAnimation = [](const Weak<SceneObject>& part) {
            auto tween = part->Add<KXGUI::TweenScale>();
            tween->duration = 0.5f;
            tween->SetEnabled(false);
        };
        auto root = AddObject(*window, "root"), drop = AddObject(*root, "drop"),
             mask = AddObject(*root, "mask");
        auto picture = AddObject<Platform::Image>(*window, "picture"), plain = AddObject(*window, "plain");
        for (auto& part : {root, drop, mask, picture, plain}) part->SetActive(false);
        addAnimation(drop), addAnimation(mask);
        const std::string fades = "true";
        stage.Guide(
            1, 3,
            {stage.Step("BannerOpen", {guidedWindow, "root", "root:drop", "root:mask"}, {stage.Mark("open")}),
             stage.Step("OpenByAlpha", {guidedWindow, "picture", "plain", fades}, {stage.Mark("faded")}),
             stage.Step("OpenByAlpha", {guidedWindow, "nothing", fades}, {stage.Mark("no such part")}),
             stage.Step("HideNode", {guidedWindow}, {stage.Mark("hidden")})},
            {stage.Step("FrameOpen", {"0", guidedWindow})});
    }
};

TEST_F(Reveal, ShowsPartsOfAWindow) {
    stage.Load();
    Open();
    EXPECT_THAT(stage.marks, ElementsAre("no such part", "hidden"));
    EXPECT_THAT(hideTypes, ElementsAre(0)) << "\"HideNode\" always passes 0";
    auto shows = [this](const char* id) { return stage.Find("test_guided", id)->IsActive(); };
    EXPECT_TRUE(shows("root:mask") && shows("picture") && shows("plain"));
    stage.WaitSeconds(0.8f);
    EXPECT_TRUE(shows("root:mask")) << "its animation must follow that of \"drop\"";
    stage.WaitSeconds(0.4f);
    EXPECT_TRUE(shows("root:drop") && !shows("root:mask"));
    EXPECT_THAT(stage.marks, ElementsAre("no such part", "hidden", "open", "faded"));
}

TEST_F(Reveal, EndsWhenItsWindowIsDestroyed) {
    stage.Load();
    Open();
    EngineCoreEvents::UIEvent::HideUIWithParamEvent(
        {.UIName = guidedWindow, .DestroyFrame = true, .DestoryFrameDelayTime = 0});
    stage.WaitSeconds(0.1f);
    EXPECT_THAT(stage.marks, ElementsAre("no such part", "hidden", "open", "faded"));
}

// After a won search of the tutorial, the result window only shows the reward if sceneShowResult is set, or
// at the event OnSceneShowResult. "SceneInit" clears sceneShowResult; "SceneShowResult" sets it and raises
// the event.
TEST_F(Steps, HoldBackTheRewardUntilSceneShowResult) {
    auto& sharedState = GuidNewNodeManager::Instance();  // what guides tell the game's windows
    int shown = 0;
    UI_Guid_Event::OnSceneShowResult += stage.CountCalls(shown);
    PlayGuide(
        {stage.Step("SceneInit"),
         stage.Step("SceneFindComplete", {}, {stage.Wait("has read", {stage.Step("SceneShowResult")})})});
    EXPECT_FALSE(sharedState.sceneShowResult);
    UI_Guid_Event::OnFindSceneResult(/*isWon=*/true);
    EXPECT_THAT(stage.saved, ElementsAre(group3Done))
        << "\"SceneFindComplete\" must complete the guide without waiting for other steps";
    EXPECT_FALSE(sharedState.sceneShowResult || shown);
    stage.Signal("has read");
    EXPECT_TRUE(sharedState.sceneShowResult);
    EXPECT_EQ(shown, 1);
}

TEST_F(Steps, ShiftTheOfficersCarouselAndClearTheSelection) {
    auto& sharedState = GuidNewNodeManager::Instance();  // what guides tell the game's windows
    int timesCleared = 0;
    UIEvents::UI_Enter_Event::OnClearDispatchPoclie = stage.CountCalls(timesCleared);
    // The first step ends when the player has turned the officers' carousel twice. The second one clears the
    // selection of officers once the entry panel of a search is open.
    const std::string offset = "0.3", turns = "2";
    PlayGuide({stage.Step("SelectPoliceDrag", {offset, turns}, {stage.Mark("turned")}),
               stage.Step("ResetSelectPolice", {}, {stage.Mark("cleared")})});
    EXPECT_EQ(sharedState.first_delta_pos, 0.3f) << "the carousel must open with this offset";
    UI_Guid_Event::OnSelectPolice(/*index=*/0);  // Another officer has come to the front.
    stage.WaitSeconds(0.1f);
    EXPECT_THAT(stage.marks, IsEmpty());
    UI_Guid_Event::OnSelectPolice(/*index=*/1);
    EXPECT_EQ(sharedState.first_delta_pos, 0);
    auto entryPanel = Platform::Make<EngineCore::Frame>("UI_start_1.prefab");
    UI_Guid_Event::OnOpenUI(entryPanel);
    stage.WaitSeconds(0.1f);
    EXPECT_THAT(stage.marks, ElementsAre("turned", "cleared"));
    EXPECT_EQ(timesCleared, 1);
}

TEST_F(Steps, CheckWhetherAnOfficerCanBeHired) {
    // Hiring needs two letters and a tool. The formula names the tool five times, but the player needs only
    // one, since tools aren't used up.
    constexpr int64_t officerId = 4, tool = 7, letter = 8;
    stage.Add(ConfOfficer{.id = officerId, .unlockFormula = 9});
    stage.Add(ConfCombineFormula{.id = 9,
                                 .specialPropId1 = letter,
                                 .propId5 = tool,
                                 .propId4 = tool,
                                 .propId3 = tool,
                                 .propId2 = tool,
                                 .propId1 = tool,
                                 .special1Count = 2});
    constexpr int64_t playerId = 7;
    GlobalInfo::MY_PLAYER_ID = playerId;
    auto player = Platform::Make<PlayerInfo>(playerId);
    PlayerInfoManager::Instance().AddPlayerInfo(player);
    struct {
        int32_t letters;  // that the player has
        bool isHired, canHire;
    } cases[] = {{2, false, true}, {1, false, false}, {2, true, false}};
    const std::string officer = std::to_string(officerId);
    std::vector<int64_t> steps;
    for (auto* name : {"0", "1", "2"})  // one for each case
        steps.push_back(
            stage.Wait(name, {stage.Step("OfficerToHire", {officer, "true"}, {stage.Mark("can")}),
                              stage.Step("OfficerToHire", {officer, "false"}, {stage.Mark("can't")})}));
    PlayGuide(steps);
    for (size_t i = 0; i < std::size(cases); ++i) {
        player->SetBagInfos({{tool, 1}, {letter, cases[i].letters}});
        auto hired = std::make_shared<OfficerInfo>();
        hired->set_officerid(cases[i].isHired ? officerId : 1);
        player->SetOfficerInfos({hired});
        stage.marks.clear();
        stage.Signal(std::to_string(i));
        EXPECT_THAT(stage.marks, ElementsAre(std::to_string(i), cases[i].canHire ? "can" : "can't"));
    }
}

TEST_F(Steps, CompleteTheirGuideWhileOthersWait) {
    PlayGuide({stage.Wait("never"), stage.Step("GuidNewComplete", {}, {stage.Mark("after")})},
              {stage.Step("FrameOpen", {"0", guidedWindow})});
    Open();
    EXPECT_THAT(stage.marks, ElementsAre("after"));
    EXPECT_THAT(stage.saved, ElementsAre(group3Done));
}

TEST_F(Steps, WaitForTheFirstAchievement) {
    stage.Add(ConfAchievement{.id = 7, .progress1 = 3});  // achieved at a progress of 3
    stage.Guide(1, 3, {stage.Step("AchievementComplete", {}, {stage.Mark("achieved before")})});
    stage.Guide(2, 3,
                {stage.Wait("go", {stage.Step("AchievementComplete", {}, {stage.Mark("newly achieved")})})});
    int requests = 0;
    NetWorkEvents::SendMsg = Bind([&] { ++requests; });
    stage.Load();
    NetWorkEvents::OnReconnected({});
    EXPECT_EQ(requests, 2) << "the request must be repeated after a reconnect";
    SCAchievementResponse reply;
    auto* achievement = reply.add_achievements();
    achievement->set_id(7);
    achievement->set_progress(2);
    Receive(reply);
    EXPECT_THAT(stage.marks, IsEmpty());
    achievement->set_progress(3);
    Receive(reply);
    EXPECT_THAT(stage.marks, ElementsAre("achieved before"));
    stage.Signal("go");
    RedPointEvents::User_OnNewAchievementEvent();
    EXPECT_THAT(stage.marks, ElementsAre("achieved before", "go", "newly achieved"));
}

// While a guide explains something, the search pauses on the client, by SetSearchPaused(), and on the server:
// from CSSceneSuspendRequest to CSSceneResumeRequest, its clock stands still.
struct SearchSteps : Steps {
    std::vector<bool> pauses;  // arguments of all SetSearchPaused() calls: true pauses the search
    SearchSteps() {
        MainGameEvents::SetSearchPaused = Bind([this](PauseReason reason, bool isPaused) {
            EXPECT_EQ(reason, PauseReason::GUIDE);
            pauses.push_back(isPaused);
        });
    }
};

TEST_F(SearchSteps, PauseAndResumeTheSearch) {
    auto resume = stage.Step("ScenePause", {"false"}, {stage.Mark("resumed")});
    PlayGuide({stage.Step("ScenePause", {"true"}, {stage.Mark("paused", {resume})})});
    EXPECT_EQ(CountSent<CSSceneSuspendRequest>(), 1);
    // The reply was lost with the connection, which has now been restored.
    Receive(SCSceneReconnectResponse());
    EXPECT_EQ(CountSent<CSSceneSuspendRequest>(), 2);
    Receive(SCSceneSuspendResponse());
    EXPECT_THAT(stage.marks, ElementsAre("paused"));
    EXPECT_THAT(pauses, ElementsAre(true));
    // Until the reply arrives, a request is repeated after each ping. Only the resume request still waits.
    Receive(SCPingResponse());
    EXPECT_EQ(CountSent<CSSceneSuspendRequest>(), 2);
    EXPECT_EQ(CountSent<CSSceneResumeRequest>(), 2);
    Receive(SCSceneResumeResponse());
    EXPECT_THAT(stage.marks, ElementsAre("paused", "resumed"));
    EXPECT_THAT(pauses, ElementsAre(true, false));
}

TEST_F(SearchSteps, KeepANewPauseWhenTheReplyToTheLastResumeRequestArrives) {
    PlayGuide({stage.Step("ScenePause", {"false"}), stage.Step("ScenePause", {"true"})});
    Receive(SCSceneResumeResponse());
    Receive(SCSceneSuspendResponse());
    EXPECT_THAT(pauses, ElementsAre(true));
}

TEST_F(SearchSteps, DontPauseAWonSearch) {
    PlayGuide({stage.Wait("go", {stage.Step("ScenePause", {"true"}, {stage.Mark("step done")})})});
    MainGameEvents::OnGameOver(GameResult::ALL_ITEM_FOUND);
    stage.Signal("go");
    EXPECT_THAT(stage.marks, ElementsAre("go", "step done"));
    EXPECT_EQ(CountSent<CSSceneSuspendRequest>(), 0);
}

TEST_F(SearchSteps, PauseTheNextSearchAfterAWonOne) {
    PlayGuide({stage.Wait("go", {stage.Step("ScenePause", {"true"})})});
    MainGameEvents::OnGameOver(GameResult::ALL_ITEM_FOUND);
    MainGameEvents::OnStartGame();
    stage.Signal("go");
    EXPECT_EQ(CountSent<CSSceneSuspendRequest>(), 1);
}

// The guide only ends its own pause. The player's pause goes on until their pause window sends the request.
TEST_F(SearchSteps, DontResumeTheServersClockWhileThePlayerPauses) {
    auto pauseWindow = Platform::Make<Frame>("UI_sence_pause.prefab");
    UI_Guid_Event::OnOpenUI(pauseWindow);
    PlayStep("ScenePause", {"false"});
    EXPECT_TRUE(IsDone());
    EXPECT_EQ(CountSent<CSSceneResumeRequest>(), 0);
    EXPECT_THAT(pauses, ElementsAre(false));
}

TEST_F(SearchSteps, WaitUntilThePlayerHasFoundItems) {
    PlayStep("SceneFound", {"2"});
    MainGameEvents::OnPickedSceneObject({});
    EXPECT_FALSE(IsDone());
    MainGameEvents::OnPickedSceneObject({});
    EXPECT_TRUE(IsDone());
}

TEST_F(SearchSteps, EndAfterSomeSecondsWithoutATouch) {
    PlayStep("SceneTips", {"3"});
    using namespace EngineCoreEvents::InputEvent;
    // Each touch restarts the time, and so does the end of a pause.
    for (auto* touch : {&OnOneFingerTouchup, &OnSwipe, &OnPinOut}) {
        stage.WaitSeconds(2.9f);
        (*touch)({});
    }
    stage.WaitSeconds(2.9f);
    MainGameEvents::OnGameStatusChange(GameStatus::PAUSE);
    stage.WaitSeconds(5);
    MainGameEvents::OnGameStatusChange(GameStatus::GAMING);
    MainGameEvents::OnGameOver(GameResult::TIME_OUT);
    stage.WaitSeconds(5);
    EXPECT_FALSE(IsDone()) << "the step must not end after the search, when no tip is needed";
    MainGameEvents::OnGameStatusChange(GameStatus::GAMING);  // the next search
    stage.WaitSeconds(2.9f);
    EXPECT_FALSE(IsDone());
    stage.WaitSeconds(0.2f);
    EXPECT_TRUE(IsDone());
}

}  // namespace
