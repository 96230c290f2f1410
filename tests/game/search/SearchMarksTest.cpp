// Marks in the scene: misses, hints and scans.
#include <gmock/gmock.h>

#include "events/game/MainGameEvents.h"
#include "game/scenes/CameraManager.h"
#include "game/search/GameSceneBase.h"
#include "platform/pointer/PointerEvent.h"
#include "support/SearchStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;

TEST(Search, MarksOfTheMainRoomAreHiddenBehindADoor) {
    SearchStage stage;
    stage.Enter(10141);
    for (auto& thing : MainGameEvents::GetSceneTaskItemEntityList()) {
        thing->SetEntityPosition({0, 2, -0.45f});
        static_cast<SceneItemEntity&>(*thing).SetCanBePicked(false);
    }
    MainGameEvents::RequestHintSceneItemList(1, false);
    stage.Run(0.1f);
    auto mark = stage.Find("UI_sence_1", "HintEffect[0]");
    auto isSeen = [&] {
        Vec2 at = stage.CentreOf(*mark);
        return mark->IsActive() && at.x > 0 && at.x < Camera::screenSize.x;
    };
    EXPECT_TRUE(isSeen());
    auto door = Scenes::FindWithTag("sceneDoor");
    stage.TapAt(Vec2(Camera::Main()->WorldToScreen(door->GetTransform()->Position())));
    ASSERT_TRUE(stage.Find("UI_sence_1", "btnback")->IsActive());
    stage.Run(0.1f);
    EXPECT_FALSE(isSeen());
    stage.Tap("UI_sence_1", "btnback");
    stage.Run(0.1f);
    EXPECT_TRUE(isSeen());
}

TEST(Search, AHintForAnItemBehindADoorMarksTheDoor) {
    SearchStage stage;
    stage.Enter(10141);
    stage.Run(1);
    for (auto& thing : MainGameEvents::GetSceneTaskItemEntityList())
        thing->SetEntityPosition({6.6f, -10.3f, 89.6f});
    stage.Pinch({300, 400}, 8);
    stage.Run(0.5f);
    MainGameEvents::RequestHintSceneItemList(1, true);
    stage.Run(1);
    auto mark = stage.Find("UI_sence_1", "HintEffect[0]");
    EXPECT_TRUE(mark->IsActive());
    stage.TapAt(stage.CentreOf(*mark));
    EXPECT_TRUE(stage.Find("UI_sence_1", "btnback")->IsActive());
}

TEST(Search, AMissMarkIsShownAlsoAfterSeveralQuickMisses) {
    SearchStage stage;
    stage.Enter(10101);
    auto mark = stage.Find("UI_sence_1", "UI_dianjishibai");
    for (int miss = 0; miss < 3; ++miss) {
        MainGameEvents::OnErrorTouch(0, {300, 300});
        stage.Run(0.35f);
    }
    EXPECT_TRUE(mark->IsActive());
    stage.Run(0.3f);
    EXPECT_FALSE(mark->IsActive());
}

static std::vector<int> ShownMarks(SearchStage& stage) {
    std::vector<int> shown;
    for (int i = 0; i < 6; ++i)
        if (stage.Find("UI_sence_1", "HintEffect[" + std::to_string(i) + "]")->IsActive()) shown.push_back(i);
    return shown;
}

static void Pause(SearchStage& stage) {
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
}
static void Continue(SearchStage& stage) {
    stage.Run(5);
    stage.Tap("UI_sence_pause", "Button_continue");
    stage.WaitUntilGone("UI_sence_pause");
}

TEST(Search, APauseEndsTheMarksThatAreShown) {
    SearchStage stage;
    stage.Enter(10101);
    MainGameEvents::RequestHintSceneItemList(2, false);
    EXPECT_THAT(ShownMarks(stage), testing::ElementsAre(0, 1));
    Pause(stage);
    Continue(stage);
    EXPECT_THAT(ShownMarks(stage), testing::IsEmpty());
}

TEST(Search, AHintThatArrivesDuringAPauseIsShownForItsFullTimeAfterwards) {
    SearchStage stage;
    stage.Enter(10101);
    Pause(stage);
    MainGameEvents::RequestHintSceneItemList(1, true);
    Continue(stage);
    EXPECT_THAT(ShownMarks(stage), testing::ElementsAre(0));
    stage.Run(3);
    EXPECT_THAT(ShownMarks(stage), testing::ElementsAre(0));
    stage.Run(2);
    EXPECT_THAT(ShownMarks(stage), testing::IsEmpty());
}

TEST(Search, NewMarksReplaceTheOldOnes) {
    SearchStage stage;
    stage.Enter(10101);
    MainGameEvents::RequestHintSceneItemList(3, false);
    EXPECT_THAT(ShownMarks(stage), testing::ElementsAre(0, 1, 2));
    MainGameEvents::RequestHintSceneItemList(1, false);
    EXPECT_THAT(ShownMarks(stage), testing::ElementsAre(0));
}

TEST(Search, TurnsTheViewToAHintThatThePlayerAskedFor) {
    SearchStage stage;
    stage.Enter(10101);
    auto next = MainGameEvents::GetSceneItemEntityList(1).front();
    auto eye = Camera::Main()->GetTransform();
    auto isSeen = [&] {
        Vec2 at(Camera::Main()->WorldToScreen(next->EntityPosition()));
        return Rectangle{0, 0, Camera::screenSize.x, Camera::screenSize.y}.Contains(at) &&
               EventSystem::HitsAt(at).empty();
    };
    for (Vec3 place : {Vec3(0, -3.4f, -0.3f), Vec3(7.8f, 3, -0.1f), Vec3(-7.8f, -3.4f, -0.1f)}) {
        next->SetEntityPosition(place);
        ASSERT_FALSE(isSeen());
        Vec3 before = eye->Forward();
        MainGameEvents::RequestHintSceneItemList(1, false);
        stage.Run(1);
        EXPECT_TRUE(Near(eye->Forward(), before)) << "an officer's hint leaves the view alone";
        MainGameEvents::RequestHintSceneItemList(1, true);
        stage.Run(1);
        EXPECT_TRUE(isSeen()) << place.x << ", " << place.y;
    }
}

TEST(Search, AScanShowsTheMarksFromLeftToRightAndHoldsTheCamera) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Run(1);
    auto items = MainGameEvents::GetSceneTaskItemEntityList();
    for (auto& item : items) item->SetEntityPosition({4, 0, -0.3f});
    items[0]->SetEntityPosition({-4, 0, -0.3f});
    items[1]->SetEntityPosition({0, 0, -0.3f});
    MainGameEvents::ScanAndNotifyHintItems(3, 3, true);
    EXPECT_FALSE(CameraManager::IsGameCameraControllerEnabled());
    EXPECT_THAT(ShownMarks(stage), testing::IsEmpty());
    stage.Run(1);
    EXPECT_EQ(ShownMarks(stage).size(), 1u);
    stage.TapAt(Vec2(Camera::Main()->WorldToScreen(items[1]->EntityPosition())));
    ASSERT_TRUE(MainGameEvents::IsSceneItemFound(items[1]->EntityId));
    stage.Run(0.9f);
    EXPECT_EQ(ShownMarks(stage).size(), 1u) << "a found item gets no mark";
    stage.Run(1);
    EXPECT_EQ(ShownMarks(stage).size(), 2u);
    stage.Run(0.3f);
    EXPECT_TRUE(CameraManager::IsGameCameraControllerEnabled());
    EXPECT_FALSE(stage.Find("UI_sence_1", "UI_tancebo")->IsActive());
}
