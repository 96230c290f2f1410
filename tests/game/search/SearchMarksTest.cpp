// Where hints and scans point.
#include <gmock/gmock.h>

#include "events/game/MainGameEvents.h"
#include "game/scenes/CameraManager.h"
#include "game/search/GameSceneBase.h"
#include "platform/pointer/PointerEvent.h"
#include "support/SearchStage.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;

TEST(Search, WhatMarksAPlaceBeforeADoorIsNotSeenBehindIt) {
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

TEST(Search, WhatLiesBehindADoorIsPointedOutAtTheDoorAlsoFromNearby) {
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
    EXPECT_TRUE(stage.Find("UI_sence_1", "btnback")->IsActive()) << "it opens";
}

TEST(Search, AMissIsMarkedHoweverManyWentJustBefore) {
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

// The guide stops the clock until its player has tapped the magnifier.
TEST(Search, AMarkStaysWhenTheClockRunsOn) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Run(1);
    MainGameEvents::LetSearchRest(RestReason::GUIDE, true);
    MainGameEvents::RequestHintSceneItemList(1, true);
    MainGameEvents::LetSearchRest(RestReason::GUIDE, false);
    stage.Run(1);
    EXPECT_TRUE(stage.Find("UI_sence_1", "HintEffect[0]")->IsActive());
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    EXPECT_FALSE(stage.Find("UI_sence_1", "HintEffect[0]")->IsActive()) << "nobody looks on during a pause";
    stage.Run(5);
    stage.Tap("UI_sence_pause", "Button_continue");
    stage.WaitUntilGone("UI_sence_pause");
    stage.Run(1);
    EXPECT_TRUE(stage.Find("UI_sence_1", "HintEffect[0]")->IsActive()) << "it was paid for";
    stage.Run(4);
    EXPECT_FALSE(stage.Find("UI_sence_1", "HintEffect[0]")->IsActive());
}

TEST(Search, AHintThatComesDuringAPauseIsSeenAfterIt) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    MainGameEvents::RequestHintSceneItemList(1, true);
    stage.Run(5);
    stage.Tap("UI_sence_pause", "Button_continue");
    stage.WaitUntilGone("UI_sence_pause");
    EXPECT_TRUE(stage.Find("UI_sence_1", "HintEffect[0]")->IsActive());
}

TEST(Search, TheLastFindIsSeenWhateverThePlayerOpens) {
    SearchStage stage;
    stage.Enter(10141);
    auto isInside = [&] { return stage.Find("UI_sence_1", "btnback")->IsActive(); };
    Vec2 door(Camera::Main()->WorldToScreen(Scenes::FindWithTag("sceneDoor")->GetTransform()->Position()));
    int misses = 0;
    MainGameEvents::OnErrorTouch += Bind(nullptr, [&](float, const Vec2&) { ++misses; });
    auto all = MainGameEvents::GetSceneTaskItemEntityList();
    for (auto& thing : all) thing->SetEntityPosition({0, 2, -0.45f});
    for (auto& thing : all) static_cast<SceneItemEntity&>(*thing).SetCanBePicked(false);
    for (int taps = 0; taps < 2; ++taps) stage.TapAt(door);
    ASSERT_TRUE(isInside());
    EXPECT_EQ(misses, 0);
    ASSERT_TRUE(stage.Until([] {
        MainGameEvents::AutoPickSceneItems(6);
        return SearchStage::Search()->CurGameStatus() == GameStatus::GAMEOVER;
    }));
    EXPECT_FALSE(isInside());
    stage.TapAt(door);
    EXPECT_FALSE(isInside());
}

TEST(Search, AHintThatNobodyWouldSeeTurnsTheView) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Run(1);
    auto next = MainGameEvents::GetSceneItemEntityList(1).front();
    auto eye = Camera::Main()->GetTransform();
    auto isSeen = [&] {
        Vec2 at(Camera::Main()->WorldToScreen(next->EntityPosition()));
        return Rectangle{0, 0, Camera::screenSize.x, Camera::screenSize.y}.Contains(at) &&
               EventSystem::HitsAt(at).empty();
    };
    next->SetEntityPosition({0, -3.4f, -0.3f});
    ASSERT_FALSE(isSeen()) << "it lies under the list";
    Vec3 before;
    for (Vec3 place : {Vec3(0, -3.4f, -0.3f), Vec3(7.8f, 3, -0.1f), Vec3(-7.8f, -3.4f, -0.1f)}) {
        next->SetEntityPosition(place);
        ASSERT_FALSE(isSeen());
        before = eye->Forward();
        MainGameEvents::RequestHintSceneItemList(1, false);
        stage.Run(1);
        EXPECT_TRUE(Near(eye->Forward(), before)) << "nobody asked for it";
        MainGameEvents::RequestHintSceneItemList(1, true);
        stage.Run(1);
        EXPECT_TRUE(isSeen()) << place.x << ", " << place.y;
    }
    before = eye->Forward();
    MainGameEvents::RequestHintSceneItemList(1, true);
    stage.Run(1);
    EXPECT_TRUE(Near(eye->Forward(), before)) << "one sees it already";
}

TEST(Search, AScanIsSeenByWhoeverAskedForIt) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Run(1);
    auto listed = MainGameEvents::GetCurrentFindingEntities();
    ASSERT_EQ(listed.size(), 6u);
    const float underTheList = -3.4f;
    for (size_t i = 0; i < 3; ++i) {
        listed[i]->SetEntityPosition({0, underTheList, -0.3f});
        listed[i + 3]->SetEntityPosition({3 * static_cast<float>(i) - 3, 0, -0.3f});
    }
    auto pointsAt = [&] {
        std::vector<int> places;
        for (int i = 0; i < 6; ++i) {
            auto mark = stage.Find("UI_sence_1", "HintEffect[" + std::to_string(i) + "]");
            Vec2 at = stage.CentreOf(*mark);
            for (int item = 0; item < 6; ++item) {
                auto place = listed[static_cast<size_t>(item)]->EntityPosition();
                if (mark->IsActive() && glm::distance(at, Vec2(Camera::Main()->WorldToScreen(place))) < 5)
                    places.push_back(item);
            }
        }
        return places;
    };
    auto wave = stage.Find("UI_sence_1", "UI_tancebo");
    for (bool isDisturbed : {false, true}) {
        stage.Pinch({200, 500}, 8);
        stage.Run(0.5f);
        MainGameEvents::ScanAndNotifyHintItems(3, 3, true);
        ASSERT_TRUE(stage.Until([&] { return wave->IsActive(); }, 1));
        EXPECT_LT(stage.CentreOf(*wave).x, 50) << "it crosses the whole picture";
        if (isDisturbed) {
            stage.Run(1);
            stage.Tap("UI_sence_1", "Button_pause");
            stage.WaitFor("UI_sence_pause");
            stage.Run(5);
            stage.Tap("UI_sence_pause", "Button_continue");
            stage.WaitUntilGone("UI_sence_pause");
        }
        stage.Run(3.5f);
        EXPECT_THAT(pointsAt(), testing::UnorderedElementsAre(3, 4, 5)) << isDisturbed;
        EXPECT_TRUE(CameraManager::IsGameCameraControllerEnabled());
        stage.Run(4);
        EXPECT_THAT(pointsAt(), testing::IsEmpty());
    }
    // When nothing else is left, one looks there.
    for (size_t i = 0; i < 6; ++i)
        listed[i]->SetEntityPosition({static_cast<float>(i) - 3, underTheList, -0.3f});
    MainGameEvents::ScanAndNotifyHintItems(3, 3, true);
    stage.Run(4.2f);
    ASSERT_EQ(pointsAt().size(), 3u);
    for (int item : pointsAt()) {
        auto place = listed[static_cast<size_t>(item)]->EntityPosition();
        EXPECT_THAT(EventSystem::HitsAt(Vec2(Camera::Main()->WorldToScreen(place))), testing::IsEmpty());
    }
}

TEST(Search, AScanMarksNothingThatWasFoundMeanwhile) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Run(1);
    auto listed = MainGameEvents::GetCurrentFindingEntities();
    ASSERT_EQ(listed.size(), 6u);
    for (size_t i = 0; i < 6; ++i) listed[i]->SetEntityPosition({static_cast<float>(i) - 1, 0, -0.3f});
    MainGameEvents::ScanAndNotifyHintItems(3, 6, false);
    stage.Run(0.5f);
    stage.TapAt(Vec2(Camera::Main()->WorldToScreen(listed[5]->EntityPosition())));
    ASSERT_TRUE(MainGameEvents::IsSceneItemFound(listed[5]->EntityId));
    stage.Run(3);
    int marks = 0;
    for (int i = 0; i < 6; ++i)
        marks += stage.Find("UI_sence_1", "HintEffect[" + std::to_string(i) + "]")->IsActive();
    EXPECT_EQ(marks, 5);
}

TEST(Search, APauseDuringAScanTakesNoOtherMarkAway) {
    SearchStage stage;
    stage.Enter(10101);
    stage.Run(1);
    auto listed = MainGameEvents::GetCurrentFindingEntities();
    for (auto& thing : listed) thing->SetEntityPosition({4, 0, -0.3f});
    listed[1]->SetEntityPosition({0, 0, -0.3f});  // in the middle, where a scan begins
    MainGameEvents::NotifyHintSceneItemEntityList({listed[0]}, false);
    auto mark = stage.Find("UI_sence_1", "HintEffect[0]");
    ASSERT_TRUE(mark->IsActive());
    MainGameEvents::ScanAndNotifyHintItems(3, 1, false);
    stage.Tap("UI_sence_1", "Button_pause");
    stage.WaitFor("UI_sence_pause");
    stage.Run(5);
    EXPECT_FALSE(mark->IsActive());
    stage.Tap("UI_sence_pause", "Button_continue");
    stage.WaitUntilGone("UI_sence_pause");
    stage.Run(1);
    EXPECT_TRUE(mark->IsActive());
    stage.Run(4);
    EXPECT_FALSE(mark->IsActive());
}
