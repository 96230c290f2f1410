// The tutorial's guides during a real search. A guide runs steps: these pause the search, for example, and
// darken the screen except for a hole over an item to find. Each test creates a guide with these functions:
//   guides.Step(name, parameters, next steps)  a step of the tutorial, or a precondition
//   guides.Mark("x")                           a step that records "x" in guides.marks
//   guides.Wait("x", next steps)               a step that waits for guides.Signal("x")
//   guides.Signal("x")                         ends that step, and records "x" as well
#include <gmock/gmock.h>

#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/services/CommonHelper.h"
#include "client/services/PlayerBag.h"
#include "client/session/GlobalInfo.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/common/PoliceDispatchManager.h"
#include "game/guide/GuidTools.h"
#include "game/guide/GuideTables.h"
#include "game/search/GameSceneBase.h"
#include "game/search/SceneModule.h"
#include "game/search/SearchNames.h"
#include "main/FindItem.h"
#include "platform/Scene.h"
#include "platform/pointer/PointerEvent.h"
#include "platform/render/BoxCollider.h"
#include "platform/render/Camera.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;

namespace {

// Each guide belongs to a group. Searches have a pause button once the group of the first search is done.
constexpr int32_t firstSearchGroup = 3, laterGroup = 4;

class GuidedSearch : public testing::Test {
public:
    GuidedSearch() {
        UI_Guid_Event::OnShowMask +=
            Bind([this](const std::vector<Corners>& holes, const std::vector<MaskEmptyType>&, MaskAnimType,
                        const std::string&, bool) {
                // The middle between two opposite corners. World space begins at the centre of the screen.
                hole = (holes[0][0] + holes[0][2]) * 0.5f + Camera::screenSize * 0.5f;
            });
    }
    // Two steps: the first pauses the search, and the second shows a hole until the player has found an item.
    int64_t PauseAndShowItem(const std::vector<int64_t>& next = {}) {
        return guides.Step("ScenePause", {/*pause=*/"true"}, {guides.Step("SceneHintItem", {}, next)});
    }
    // Replaces the tutorial by one guide, which starts when the entry panel of a search is open. The groups
    // before its own are done.
    void LoadGuide(int32_t group, const std::vector<int64_t>& firstSteps) {
        auto entryPanelIsOpen = guides.Step("FrameOpen", {/*delay=*/"0", entryPanel + ".prefab"});
        guides.Guide(/*id=*/1, group, firstSteps, /*preconditions=*/{entryPanelIsOpen});
        guides.Load(/*doneGroups=*/(1 << group) - 1);  // one bit for each group
    }
    // Starts a search, with a team of officers if none was chosen yet.
    void Enter(int64_t scene) {
        CommonHelper::OpenEnterGameSceneUI(scene, {});
        stage.WaitFor(entryPanel);
        if (PoliceDispatchManager::Instance().GetAll().empty()) {
            stage.Tap(entryPanel, "Panel_role_1:RawImage_1");
            stage.WaitFor(officersWindow);
            officerNumber = stage.Text(officersWindow, "Text_number");
            stage.Tap(officersWindow, "Button_send");
            stage.WaitUntilGone(officersWindow);
        }
        stage.Tap(entryPanel, startButton);
        stage.WaitFor(hud);
        ASSERT_TRUE(stage.Until([] {
            return SceneModule::Instance()->CurrentGameScene()->CurGameStatus() == GameStatus::GAMING;
        }));
    }

    struct CityStage : ClientStage {
        CityStage() { EnterCityAndCollectReward(); }
    } stage;  // creates the database that the next member changes
    GuideTables guides{Folders::Cache().PathOf("ConfData.db")};
    Vec2 hole{0};               // centre of the last hole, in screen pixels; 0 before the first one
    std::string officerNumber;  // of the chosen officer: "1/3" for the first of three
};

Weak<SceneObject> SceneObjectAt(const Vec2& screen) {
    return CastRay(Camera::Main()->ScreenToRay(screen), Camera::Main()->visibleLayers).object;
}

// Finds a screen point where a tap hits the object.
std::optional<Vec2> FindTapPoint(const SceneObject& object) {
    for (float x = 20; x < Camera::screenSize.x; x += 20)
        for (float y = 20; y < Camera::screenSize.y; y += 20) {
            bool isCoveredByWindow = !EventSystem::HitsAt({x, y}).empty();
            if (SceneObjectAt({x, y}).Raw() == &object && !isCoveredByWindow) return Vec2(x, y);
        }
    return {};
}

TEST_F(GuidedSearch, PausesUntilThePlayerHasFoundTheShownItem) {
    auto offerOneOfficer = guides.Step("SelectPoliceParam");
    auto holdBackRewards = guides.Step("SceneInit");
    auto showItemLater =
        guides.Step("SceneTips", {/*secondsWithoutTouch=*/"3"}, {PauseAndShowItem({guides.Mark("found")})});
    auto onceStarted = guides.Step("SceneStart", {}, {showItemLater});
    auto onceWon =
        guides.Step("SceneFindComplete", {}, {guides.Wait("showRewards", {guides.Step("SceneShowResult")})});
    LoadGuide(firstSearchGroup, {offerOneOfficer, holdBackRewards, onceStarted, onceWon});

    Enter(normalScene);
    EXPECT_EQ(officerNumber, "1/1") << "the guide must offer only one officer";
    EXPECT_FALSE(stage.Find(hud, "Button_pause")->IsActive()) << "the first search has no pause button";

    ASSERT_TRUE(stage.Until([&] { return hole != Vec2(0); }, 5));
    stage.WaitSeconds(1);
    auto secondsLeft = [] { return SceneModule::Instance()->CurrentGameScene()->GameTimer()->RemainTime(); };
    const float secondsLeftAtPause = secondsLeft();
    stage.WaitSeconds(5);
    EXPECT_EQ(secondsLeft(), secondsLeftAtPause);

    // A tap in the hole requests the server to resume the search. If it refuses, the pause must go on.
    auto send = NetWorkEvents::SendMsg;
    NetWorkEvents::SendMsg = Bind([](const NetWorkEvents::Request&) {
        constexpr int32_t tooLate = 6;
        SCSceneResumeResponse refusal;
        refusal.set_result(tooLate);
        Receive(refusal);
    });
    ExpectErrorLine("the request came too late");
    stage.TapAt(hole);
    NetWorkEvents::SendMsg = send;
    stage.Tap(dialog, okButton);  // closes the error message
    stage.WaitSeconds(1);
    EXPECT_EQ(secondsLeft(), secondsLeftAtPause);

    stage.TapAt(hole);  // repeats the request
    ASSERT_TRUE(stage.Until([&] { return !guides.marks.empty(); }, 5)) << "the tap must find the item";
    EXPECT_EQ(MainGameEvents::GetFoundTaskItemEntityList().size(), 1u);
    stage.WaitSeconds(1);
    EXPECT_LT(secondsLeft(), secondsLeftAtPause);

    size_t items = MainGameEvents::GetSceneTaskItemEntityList().size();
    for (size_t found = 1; found < items; ++found) FindItem(stage);
    stage.WaitFor(resultWindow);
    stage.WaitSeconds(2);
    EXPECT_TRUE(GuidNewManager::Instance().GetProgressByIndex(firstSearchGroup)) << "the group must be done";
    EXPECT_FALSE(stage.Find(resultWindow, "Panel_win")->IsActive()) << "the guide must hold back the rewards";
    guides.Signal("showRewards");
    stage.WaitSeconds(1);
    EXPECT_TRUE(stage.Find(resultWindow, "Panel_win")->IsActive());
}

TEST_F(GuidedSearch, AcceptsAnotherItemThanTheShownOne) {
    auto showItem = PauseAndShowItem({guides.Mark("found")});
    LoadGuide(firstSearchGroup, {guides.Step("SceneStart", {}, {showItem})});
    Enter(normalScene);
    ASSERT_TRUE(stage.Until([&] { return hole != Vec2(0); }, 5));
    // The guide has paused the search before the countdown's first tick.
    EXPECT_NE(stage.Text(hud, "Panel_1:Text_time"), "") << "the time must be shown nevertheless";
    stage.WaitSeconds(2);  // taps count once the hole is open
    const Vec2 besideAllItems(Camera::screenSize.x / 2, 4);
    stage.TapAt(besideAllItems);
    EXPECT_THAT(guides.marks, testing::IsEmpty()) << "a tap beside all items must not count";

    for (auto& item : MainGameEvents::GetCurrentFindingEntities()) {
        Vec2 at(Camera::Main()->WorldToScreen(item->EntityPosition()));
        bool isOnScreen = at == glm::clamp(at, Vec2(0), Camera::screenSize);
        auto hit = SceneObjectAt(at);
        bool isVisible = isOnScreen && hit && hit->IsPartOf(item->EntityObject()->Owner().Get());
        bool isNearHole = glm::distance(at, hole) < 100;
        if (!isVisible || isNearHole) continue;
        stage.TapAt(at);
        ASSERT_TRUE(stage.Until([&] { return !guides.marks.empty(); }, 5)) << "the tap must find the item";
        EXPECT_THAT(MainGameEvents::GetFoundTaskItemEntityList(), testing::ElementsAre(item));
        return;
    }
    FAIL() << "another item must be in sight";
}

// A scene can have a second room behind a door. While the camera shows that room, the door is inactive, and
// the items in the main room are out of sight.
TEST_F(GuidedSearch, ReturnsThroughADoorToShowAnItem) {
    LoadGuide(firstSearchGroup, {guides.Wait("showItem", {PauseAndShowItem()})});
    Enter(sceneWithDoor);
    auto door = Scenes::FindWithTag("sceneDoor");
    auto onDoor = FindTapPoint(*door);
    ASSERT_TRUE(onDoor);
    stage.TapAt(*onDoor);
    const Vec3 inSecondRoom = Camera::Main()->ScreenToWorld({Camera::screenSize * 0.5f, 5}), inMainRoom(0);
    MainGameEvents::TurnViewTo(inSecondRoom);
    EXPECT_FALSE(door->IsActive()) << "the camera must stay in the second room";
    MainGameEvents::TurnViewTo(inMainRoom);
    EXPECT_TRUE(door->IsActive()) << "the camera must return to the main room";

    stage.WaitSeconds(1);  // Otherwise the next tap would count as the second one of a double click.
    stage.TapAt(*onDoor);
    ASSERT_FALSE(door->IsActive());
    guides.Signal("showItem");
    ASSERT_TRUE(stage.Until([&] { return hole != Vec2(0); }));
    stage.WaitSeconds(1);  // taps count once the hole is open
    stage.TapAt(hole);
    EXPECT_TRUE(stage.Until([] { return MainGameEvents::GetFoundTaskItemEntityList().size() == 1; }));
}

// The player and the guide have both paused the search. If the guide's pause outlasted the player's, the list
// of items to find and the player's props would stay hidden for ever.
TEST_F(GuidedSearch, ResumesWhenThePlayerEndsTheirOwnPause) {
    auto pause = guides.Step("ScenePause", {/*pause=*/"true"}, {guides.Mark("paused")});
    LoadGuide(laterGroup, {guides.Wait("pause", {pause})});
    Enter(normalScene);
    stage.Tap(hud, "Button_pause");
    stage.WaitFor(pauseWindow);
    guides.Signal("pause");
    ASSERT_TRUE(stage.Until([&] { return guides.marks.size() == 2; }, 5));  // "pause" and "paused"
    stage.Tap(pauseWindow, "Button_continue");
    stage.WaitUntilGone(pauseWindow);
    EXPECT_TRUE(stage.Until([this] { return stage.CanTap(hud, "Button_pause"); }, 5));
}

// The guide pauses the search until the player taps the magnifier. If none is left, the offer to buy one can
// arrive before the reply that ends the pause.
TEST_F(GuidedSearch, OffersAMagnifierAtTheTapThatEndsThePause) {
    const std::string magnifierButton = "Panel_Item:Scroll View:Viewport:Content:Template(Clone):Button_3";
    auto resume = guides.Step("ScenePause", {/*pause=*/"false"});
    auto showMagnifier = guides.Step("LoadSingleMask",
                                     {hud + ".prefab", magnifierButton, /*shape=*/"1", /*animation=*/"1",
                                      "Button_3", /*mode=*/"0", /*inset=*/"0", /*delay=*/"0"},
                                     {resume});
    auto pause = guides.Step("ScenePause", {/*pause=*/"true"}, {showMagnifier});
    LoadGuide(laterGroup, {guides.Step("SceneStart", {}, {pause})});
    Enter(normalScene);
    ASSERT_TRUE(stage.Until([&] { return hole != Vec2(0); }, 5));
    stage.WaitSeconds(1);  // taps count once the hole is open
    constexpr int64_t magnifier = 1;
    while (PlayerBag::Count(magnifier) > 0) GlobalInfo::MY_PLAYER_INFO()->RemoveOneProp(magnifier);
    auto send = NetWorkEvents::SendMsg;
    NetWorkEvents::Request resumeRequest;
    NetWorkEvents::SendMsg = Bind([&](const NetWorkEvents::Request& request) {
        bool isResume = dynamic_cast<const CSSceneResumeRequest*>(request.get());
        isResume ? void(resumeRequest = request) : send(request);
    });
    stage.TapAt(hole);
    stage.WaitSeconds(1);  // The offer arrives.
    ASSERT_TRUE(resumeRequest);
    send(resumeRequest);
    stage.WaitFor(pauseWindow, 5);
    stage.WaitSeconds(1);
    EXPECT_TRUE(stage.Find(hud, "Panel_Buy")->IsActive());
}

}  // namespace
