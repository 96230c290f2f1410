// The tutorial's guides during a real search. They darken the screen except for a hole over an item to find.
// A guide has an id, a group, steps and preconditions; a step has a name, parameters and next steps. The step
// Mark("x") records "x" in guides.marks. Wait("x") lasts until guides.Signal("x"), which also records "x".
#include <gmock/gmock.h>

#include "client/player/GuidNewManager.h"
#include "client/services/CommonHelper.h"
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

// Progress of the player: one bit for each group of guides that is done.
constexpr int32_t doneGroups0To2 = 7, doneGroups0To3 = 15;

// The tutorial is replaced by a guide that each test creates.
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
    int64_t WhenEntryPanelIsOpen() {
        return guides.Step("FrameOpen", {/*delay=*/"0", entryPanel + ".prefab"});
    }
    // Starts a search, with a team of officers if none was chosen yet.
    void Enter(int64_t scene) {
        CommonHelper::OpenEnterGameSceneUI(scene, {});
        stage.WaitFor(entryPanel);
        if (PoliceDispatchManager::Instance().GetAll().empty()) {
            stage.Tap(entryPanel, "Panel_role_1:RawImage_1");
            stage.WaitFor(officersWindow);
            firstOfficer = stage.Text(officersWindow, "Text_number");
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
    GuideTables guides{Folders::Persistent().PathOf("ConfData.db")};
    Vec2 hole{0};              // centre of the last hole, in screen pixels
    std::string firstOfficer;  // as the officers' window numbers them: "1/3" for the first of three
};

// Finds a screen point where a tap hits the object.
std::optional<Vec2> FindTapPoint(const SceneObject& object) {
    for (float x = 20; x < Camera::screenSize.x; x += 20)
        for (float y = 20; y < Camera::screenSize.y; y += 20) {
            auto hit = CastRay(Camera::Main()->ScreenToRay({x, y}), Camera::Main()->visibleLayers).object;
            if (hit.Raw() == &object && EventSystem::HitsAt({x, y}).empty()) return Vec2(x, y);
        }
    return {};
}

TEST_F(GuidedSearch, PausesUntilThePlayerHasFoundTheShownItem) {
    // "SelectPoliceParam" offers only one officer. "SceneInit" holds back the reward until "SceneShowResult".
    // "SceneTips" ends after three seconds without a touch.
    auto pause =
        guides.Step("ScenePause", {"true"}, {guides.Step("SceneHintItem", {}, {guides.Mark("found")})});
    auto start = guides.Step("SceneStart", {}, {guides.Step("SceneTips", {"3"}, {pause})});
    auto result =
        guides.Step("SceneFindComplete", {}, {guides.Wait("resultSeen", {guides.Step("SceneShowResult")})});
    guides.Guide(1, 3, {guides.Step("SelectPoliceParam"), guides.Step("SceneInit"), start, result},
                 {WhenEntryPanelIsOpen()});
    guides.Load(doneGroups0To2);

    Enter(normalScene);
    EXPECT_EQ(firstOfficer, "1/1") << "the guide must offer only one officer";
    auto search = [] { return SceneModule::Instance()->CurrentGameScene(); };
    EXPECT_FALSE(stage.Find(hud, "Button_pause")->IsActive());

    ASSERT_TRUE(stage.Until([&] { return hole != Vec2(0); }, 5));
    stage.WaitSeconds(1);
    float secondsLeft = search()->GameTimer()->RemainTime();
    stage.WaitSeconds(5);
    EXPECT_EQ(search()->GameTimer()->RemainTime(), secondsLeft);

    // The server refuses to resume the search. The next tap repeats the request.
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
    EXPECT_EQ(search()->GameTimer()->RemainTime(), secondsLeft);
    stage.TapAt(hole);
    ASSERT_TRUE(stage.Until([&] { return !guides.marks.empty(); }, 5));
    EXPECT_EQ(MainGameEvents::GetFoundTaskItemEntityList().size(), 1u);
    stage.WaitSeconds(1);
    EXPECT_LT(search()->GameTimer()->RemainTime(), secondsLeft);

    size_t items = MainGameEvents::GetSceneTaskItemEntityList().size();
    for (size_t found = 1; found < items; ++found) FindItem(stage);
    stage.WaitFor(resultWindow);
    stage.WaitSeconds(2);
    EXPECT_TRUE(GuidNewManager::Instance().GetProgressByIndex(/*group=*/3));
    EXPECT_FALSE(stage.Find(resultWindow, "Panel_win")->IsActive()) << "the guide must hold back the reward";
    guides.Signal("resultSeen");
    stage.WaitSeconds(1);
    EXPECT_TRUE(stage.Find(resultWindow, "Panel_win")->IsActive());
}

TEST_F(GuidedSearch, AcceptsAnotherItemThanTheShownOne) {
    auto hint =
        guides.Step("ScenePause", {"true"}, {guides.Step("SceneHintItem", {}, {guides.Mark("found")})});
    guides.Guide(1, 3, {guides.Step("SceneStart", {}, {hint})}, {WhenEntryPanelIsOpen()});
    guides.Load(doneGroups0To2);
    Enter(normalScene);
    ASSERT_TRUE(stage.Until([&] { return hole != Vec2(0); }, 5));
    stage.WaitSeconds(2);  // taps count once the hole is open
    stage.TapAt(Vec2(Camera::screenSize.x / 2, 4));
    EXPECT_THAT(guides.marks, testing::IsEmpty()) << "a tap beside all items must not count";

    auto camera = Camera::Main();
    for (auto& item : MainGameEvents::GetCurrentFindingEntities()) {
        Vec2 at(camera->WorldToScreen(item->EntityPosition()));
        auto hit = CastRay(camera->ScreenToRay(at), camera->visibleLayers).object;
        bool isOnScreen = at == glm::clamp(at, Vec2(0), Camera::screenSize);
        if (!isOnScreen || glm::distance(at, hole) < 100 || !hit ||
            !hit->IsPartOf(item->EntityObject()->Owner().Get()))
            continue;
        stage.TapAt(at);
        ASSERT_TRUE(stage.Until([&] { return !guides.marks.empty(); }, 5));
        EXPECT_THAT(MainGameEvents::GetFoundTaskItemEntityList(), testing::ElementsAre(item));
        return;
    }
    FAIL() << "another item must be in sight";
}

// Most items can't be seen from the room behind a door. While that room is shown, the door is inactive.
TEST_F(GuidedSearch, ReturnsThroughADoorToShowAnItem) {
    auto hint = guides.Step("ScenePause", {"true"}, {guides.Step("SceneHintItem")});
    guides.Guide(1, 3, {guides.Wait("asked", {hint})}, {WhenEntryPanelIsOpen()});
    guides.Load(doneGroups0To2);
    Enter(sceneWithDoor);
    auto door = Scenes::FindWithTag("sceneDoor");
    auto onDoor = FindTapPoint(*door);
    ASSERT_TRUE(onDoor);
    stage.TapAt(*onDoor);
    MainGameEvents::TurnViewTo(Camera::Main()->ScreenToWorld({Camera::screenSize * 0.5f, 5}));
    EXPECT_FALSE(door->IsActive()) << "the view must stay in the room, as it shows this point, too";
    MainGameEvents::TurnViewTo({0, 0, 0});  // in the main room
    EXPECT_TRUE(door->IsActive());

    stage.TapAt(*onDoor);
    ASSERT_FALSE(door->IsActive());
    guides.Signal("asked");
    ASSERT_TRUE(stage.Until([&] { return hole != Vec2(0); }));
    stage.WaitSeconds(1);
    stage.TapAt(hole);
    EXPECT_TRUE(stage.Until([] { return MainGameEvents::GetFoundTaskItemEntityList().size() == 1; }));
}

// The player and the guide have both paused the search. If the guide's pause outlasted the player's, the list
// of items to find and the player's props would stay hidden for ever.
TEST_F(GuidedSearch, ResumesWhenThePlayerEndsTheirOwnPause) {
    guides.Guide(1, 4, {guides.Wait("asked", {guides.Step("ScenePause", {"true"}, {guides.Mark("paused")})})},
                 {WhenEntryPanelIsOpen()});
    guides.Load(doneGroups0To3);
    Enter(normalScene);
    stage.Tap(hud, "Button_pause");
    stage.WaitFor(pauseWindow);
    guides.Signal("asked");
    ASSERT_TRUE(stage.Until([&] { return guides.marks.size() == 2; }, 5));  // "asked" and "paused"
    stage.Tap(pauseWindow, "Button_continue");
    stage.WaitUntilGone(pauseWindow);
    EXPECT_TRUE(stage.Until([this] { return stage.CanTap(hud, "Button_pause"); }, 5));
}

}  // namespace
