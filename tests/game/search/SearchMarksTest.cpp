// Marks over the scene of a search. A miss marks the tapped point, and a hint marks an item that the player
// has to find. A scan shows several hints, one after the other.
#include <gmock/gmock.h>

#include "events/game/MainGameEvents.h"
#include "game/scenes/CameraManager.h"
#include "game/search/GameSceneBase.h"
#include "game/search/SearchNames.h"
#include "platform/pointer/PointerEvent.h"
#include "support/SearchStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;

static const std::string backButton = "btnback";  // only shown while the player looks into a second room

// Request hints for some items. Officers help without being asked, and props are tools that the player uses.
static void HintByOfficer(int count) { MainGameEvents::RequestHintSceneItemList(count, /*turnsView=*/false); }
static void HintByProp(int count) { MainGameEvents::RequestHintSceneItemList(count, /*turnsView=*/true); }

TEST(Search, HintsInTheMainRoomAreHiddenWhileThePlayerLooksBehindTheDoor) {
    SearchStage stage;
    stage.Enter(sceneWithDoor);
    for (auto& item : MainGameEvents::GetSceneTaskItemEntityList()) {
        item->SetEntityPosition({0, 2, -0.45f});                     // in the main room
        static_cast<SceneItemEntity&>(*item).SetCanBePicked(false);  // The tap below is for the door.
    }
    HintByOfficer(1);
    stage.WaitSeconds(0.1f);
    auto mark = stage.Find(hud, "HintEffect[0]");
    auto isVisible = [&] {
        Vec2 at = stage.CentreOf(*mark);
        return mark->IsActive() && at.x > 0 && at.x < Camera::screenSize.x;
    };
    EXPECT_TRUE(isVisible());
    auto door = Scenes::FindWithTag("sceneDoor");
    stage.TapAt(Vec2(Camera::Main()->WorldToScreen(door->GetTransform()->Position())));
    ASSERT_TRUE(stage.Find(hud, backButton)->IsActive()) << "the tap must open the door";
    stage.WaitSeconds(0.1f);
    EXPECT_FALSE(isVisible());
    stage.Tap(hud, backButton);
    stage.WaitSeconds(0.1f);
    EXPECT_TRUE(isVisible());
}

TEST(Search, AHintForAnItemBehindADoorMarksTheDoor) {
    SearchStage stage;
    stage.Enter(sceneWithDoor);
    stage.WaitSeconds(1);
    for (auto& item : MainGameEvents::GetSceneTaskItemEntityList())
        item->SetEntityPosition({6.6f, -10.3f, 89.6f});  // in the room behind the door
    stage.Zoom({300, 400}, 8);                           // zooms in, so that the door is out of view
    stage.WaitSeconds(0.5f);
    HintByProp(1);
    stage.WaitSeconds(1);
    auto mark = stage.Find(hud, "HintEffect[0]");
    EXPECT_TRUE(mark->IsActive());
    stage.TapAt(stage.CentreOf(*mark));
    EXPECT_TRUE(stage.Find(hud, backButton)->IsActive()) << "a tap on the mark must open the door";
}

TEST(Search, TheMarkOfAMissIsShownAlsoAfterSeveralQuickMisses) {
    SearchStage stage;
    stage.Enter(normalScene);
    auto mark = stage.Find(hud, "UI_dianjishibai");
    for (int miss = 0; miss < 3; ++miss) {
        MainGameEvents::OnErrorTouch(/*timeOfTap=*/0, {300, 300});
        stage.WaitSeconds(0.35f);  // The mark is shown for 0.5 s.
    }
    EXPECT_TRUE(mark->IsActive());
    stage.WaitSeconds(0.3f);
    EXPECT_FALSE(mark->IsActive());
}

// The indices of the visible hints.
static std::vector<int> ShownHints(SearchStage& stage) {
    std::vector<int> shown;
    for (int i = 0; i < GameConst::MAX_HINT_ITEM_COUNT; ++i)
        if (stage.Find(hud, "HintEffect[" + std::to_string(i) + "]")->IsActive()) shown.push_back(i);
    return shown;
}

static void Pause(SearchStage& stage) {
    stage.Tap(hud, "Button_pause");
    stage.WaitFor(pauseWindow);
}
static void ContinueAfterLongPause(SearchStage& stage) {
    stage.WaitSeconds(5);  // longer than a hint is shown
    stage.Tap(pauseWindow, "Button_continue");
    stage.WaitUntilGone(pauseWindow);
}

TEST(Search, APauseEndsTheHintsThatAreShown) {
    SearchStage stage;
    stage.Enter(normalScene);
    HintByOfficer(2);
    EXPECT_THAT(ShownHints(stage), testing::ElementsAre(0, 1));
    Pause(stage);
    ContinueAfterLongPause(stage);
    EXPECT_THAT(ShownHints(stage), testing::IsEmpty());
}

TEST(Search, AHintThatArrivesDuringAPauseIsShownForItsFullTimeAfterwards) {
    SearchStage stage;
    stage.Enter(normalScene);
    Pause(stage);
    HintByProp(1);
    ContinueAfterLongPause(stage);
    EXPECT_THAT(ShownHints(stage), testing::ElementsAre(0));
    stage.WaitSeconds(3);
    EXPECT_THAT(ShownHints(stage), testing::ElementsAre(0));
    stage.WaitSeconds(2);
    EXPECT_THAT(ShownHints(stage), testing::IsEmpty());
}

TEST(Search, NewHintsReplaceTheOldOnes) {
    SearchStage stage;
    stage.Enter(normalScene);
    HintByOfficer(3);
    EXPECT_THAT(ShownHints(stage), testing::ElementsAre(0, 1, 2));
    HintByOfficer(1);
    EXPECT_THAT(ShownHints(stage), testing::ElementsAre(0));
}

TEST(Search, HintsByPropsTurnTheViewAndThoseByOfficersDont) {
    SearchStage stage;
    stage.Enter(normalScene);
    auto item = MainGameEvents::GetSceneItemEntityList(1).front();  // the one that a single hint marks
    auto camera = Camera::Main()->GetTransform();
    auto isVisible = [&] {
        Vec2 at(Camera::Main()->WorldToScreen(item->EntityPosition()));
        return Rectangle{0, 0, Camera::screenSize.x, Camera::screenSize.y}.Contains(at) &&
               EventSystem::HitsAt(at).empty();  // No control of the HUD covers the item.
    };
    // Positions that are out of view or under controls of the HUD.
    for (Vec3 position : {Vec3(0, -3.4f, -0.3f), Vec3(7.8f, 3, -0.1f), Vec3(-7.8f, -3.4f, -0.1f)}) {
        item->SetEntityPosition(position);
        ASSERT_FALSE(isVisible());
        Vec3 before = camera->Forward();
        HintByOfficer(1);
        stage.WaitSeconds(1);
        EXPECT_TRUE(Near(camera->Forward(), before)) << "an officer's hint must not turn the view";
        HintByProp(1);
        stage.WaitSeconds(1);
        EXPECT_TRUE(isVisible()) << position.x << ", " << position.y;
    }
}

TEST(Search, AScanShowsHintsFromLeftToRightWhileThePlayerCantTurnTheView) {
    SearchStage stage;
    stage.Enter(normalScene);
    stage.WaitSeconds(1);
    auto items = MainGameEvents::GetSceneTaskItemEntityList();
    for (auto& item : items) item->SetEntityPosition({4, 0, -0.3f});
    items[0]->SetEntityPosition({-4, 0, -0.3f});
    items[1]->SetEntityPosition({0, 0, -0.3f});
    // A light sweeps over the screen. It shows the hints of these items after 0.5, 1.5 and 2.5 s.
    MainGameEvents::ScanAndNotifyHintItems(/*seconds=*/3, /*count=*/3, /*turnsView=*/true);
    EXPECT_FALSE(CameraManager::IsGameCameraControllerEnabled());
    EXPECT_THAT(ShownHints(stage), testing::IsEmpty());
    stage.WaitSeconds(1);
    EXPECT_EQ(ShownHints(stage).size(), 1u);
    stage.TapAt(Vec2(Camera::Main()->WorldToScreen(items[1]->EntityPosition())));
    ASSERT_TRUE(MainGameEvents::IsSceneItemFound(items[1]->EntityId));
    stage.WaitSeconds(0.9f);
    EXPECT_EQ(ShownHints(stage).size(), 1u) << "a found item must get no hint";
    stage.WaitSeconds(1);
    EXPECT_EQ(ShownHints(stage).size(), 2u);
    stage.WaitSeconds(0.3f);
    EXPECT_TRUE(CameraManager::IsGameCameraControllerEnabled());
    EXPECT_FALSE(stage.Find(hud, "UI_tancebo")->IsActive()) << "the sweeping light must disappear";
}
