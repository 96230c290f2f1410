// The city map: its camera, its buildings and its windows. Building 1 is the police station. A new player can
// unlock building 2. Building 5 needs a higher level, and building 7 has no content yet. stage.Zoom() turns
// the mouse wheel by a number of notches.
#include <gmock/gmock.h>

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/data/BigWorldData.h"
#include "config/local/GameConst.h"
#include "config/tables/CityTables.h"
#include "events/ResourceEvent.h"
#include "events/UIEvent.h"
#include "events/game/BigWorldEvents.h"
#include "events/game/NetWorkEvents.h"
#include "game/city/BigWorldCameraManager.h"
#include "game/city/BigWorldManager.h"
#include "msg.pb.h"
#include "net/Replies.h"
#include "platform/Scene.h"
#include "platform/render/BoxCollider.h"
#include "platform/render/Renderer.h"
#include "platform/system/Services.h"
#include "support/ClientStage.h"
#include "support/ErrorLines.h"
#include "support/Receive.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;
using EngineCore::EngineCoreEvents::ResourceEvent::LoadAdditiveScene;
using EngineCore::EngineCoreEvents::UIEvent::HideUIEvent;
using EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent;
using EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam;

namespace {

// iconWindow contains the tutorial's icons over buildings.
const std::string mainScreen = "UI_mainpanel_1", banner = "UI_mainpanel_toparea", iconWindow = "UI_build_top",
                  unlockWindow = "UI_unlockbuilding_animate", dailyReward = "UI_dailyattendance",
                  messageWindow = "UI_popup_0";
const Vec2 screenCentre{568, 320};
constexpr float flightSeconds = 4;  // from the request until the camera arrives; it turns for 2 s more

Weak<SceneObject> City() { return Scenes::FindWithTag("sceneRoot"); }
Weak<SceneObject> Building(int64_t id) { return City()->Find(ConfBuilding::Get(id)->lockResource); }
Vec3 CameraPosition() { return Camera::Main()->GetTransform()->Position(); }
// Where the camera stops when it flies to a building.
Vec3 CameraTarget(int64_t id) { return Building(id)->Find("center")->GetTransform()->Position(); }

void ReceiveStatus(int64_t building, int32_t status) {
    SCBuildingListResp reply;
    auto* info = reply.add_infos();
    info->set_buildingid(building);
    info->set_status(status);
    Receive(reply);
}

struct CityMap : testing::Test {
    ClientStage stage;

    // Enters a city whose scene lacks the object that findMissing returns.
    void EnterCityWithout(const std::function<Weak<SceneObject>()>& findMissing) {
        stage.ReachLogin();
        auto loadScene = LoadAdditiveScene;
        LoadAdditiveScene = Bind([=](const std::string& name, const SafeAction<>& onLoaded) {
            loadScene(name, Bind([=] {
                          DestroyNow(findMissing());
                          onLoaded();
                      }));
        });
        stage.Tap("UI_login_1", "btn_play");
        stage.WaitFor(mainScreen, 60);
        stage.WaitSeconds(2);
    }
    // Returns during the first flight of the camera, before the main screen opens.
    void EnterFirstFlight() {
        stage.ReachLogin();
        stage.Tap("UI_login_1", "btn_play");
        stage.WaitFor("UI_Loading_1");
        stage.WaitUntilGone("UI_Loading_1", 60);
        stage.WaitSeconds(2);
    }
    void EnterCityAndCloseDailyReward() {
        stage.EnterCity();
        HideUIEvent(dailyReward + ".prefab");
        stage.WaitSeconds(1);
    }
    static Vec2 ScreenPosition(const SceneObject& object) {
        return Vec2(Camera::Main()->WorldToScreen(object.GetTransform()->Position()));
    }
    // A point on the building itself: its node is at the building's foot.
    static Vec2 TapPosition(int64_t building) { return ScreenPosition(*Building(building)) + Vec2(0, 25); }
};

struct MissingObject {
    const char *name, *expectedError;
    Weak<SceneObject> (*find)();
};
struct CityMapWithout : CityMap, testing::WithParamInterface<MissingObject> {};
const char* const noFlightError = "the camera can't fly to building 1";
INSTANTIATE_TEST_SUITE_P(
    , CityMapWithout,
    testing::Values(MissingObject{"CameraTarget", noFlightError, [] { return Building(1)->Find("center"); }},
                    MissingObject{"Camera", noFlightError, [] { return Camera::Main()->Owner(); }},
                    MissingObject{"Building", "the city has no Group004", [] { return Building(4); }}),
    [](auto& info) { return info.param.name; });
TEST_P(CityMapWithout, StillOpensTheMainScreen) {
    ExpectErrorLine(GetParam().expectedError);
    EnterCityWithout(GetParam().find);
    EXPECT_THAT(stage.Windows(), testing::IsSupersetOf({iconWindow, mainScreen, banner}));
}

TEST_F(CityMap, OpensTheMainScreenEvenIfTheFirstFlightIsInterrupted) {
    EnterFirstFlight();
    BigWorldManager::Instance().LoadBigWorld("", /*needShowMainUI=*/true, 5);  // flies to building 5
    stage.WaitFor(mainScreen, 10);
    EXPECT_TRUE(Near(CameraPosition(), CameraTarget(5)));
}

TEST_F(CityMap, IsNotLoadedAgainWhileItExists) {
    EnterCityAndCloseDailyReward();
    BigWorldManager::Instance().EnterBigWorld();
    stage.WaitSeconds(1);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre(iconWindow, mainScreen, banner))
        << "no loading screen must open";
}

// The main screen opens when the camera is at building 1. Only the first time does the camera fly there.
TEST_F(CityMap, OpensTheMainScreenAtOnceWhenItIsLoadedAgain) {
    EnterCityAndCloseDailyReward();
    BigWorldManager::Instance().ClearBigWorld();
    EngineCore::EngineCoreEvents::ResourceEvent::LeaveScene();
    EngineCore::FrameMgr::Instance().HideAllFrames();
    stage.WaitSeconds(1);
    // Opens the main screen on the tab of the bag. iconWindow must open on every tab.
    BigWorldManager::Instance().LoadBigWorld("UI_bag_1.prefab", /*needShowMainUI=*/true, 1);
    stage.WaitFor("UI_Loading_1");
    stage.WaitUntilGone("UI_Loading_1", 60);
    stage.WaitSeconds(0.5f);  // much less than flightSeconds
    EXPECT_THAT(stage.Windows(), testing::IsSupersetOf({iconWindow, mainScreen, banner}));
}

TEST_F(CityMap, IgnoresGesturesDuringAFlight) {
    EnterCityAndCloseDailyReward();
    BigWorld_Event::OnCameraMove(5);
    stage.WaitSeconds(flightSeconds - 0.5f);
    stage.Press({700, 300});
    stage.Move({400, 300}, 0.2f);
    stage.Release();
    stage.Zoom(screenCentre, 1);
    stage.WaitSeconds(3);
    EXPECT_TRUE(Near(CameraPosition(), CameraTarget(5)));
}

TEST_F(CityMap, EnablesTapsWhenTheFirstFlightEnds) {
    EnterFirstFlight();
    std::vector<std::string> tapped;
    BigWorld_Event::OnClick += Bind([&](const std::string& building) { tapped.push_back(building); });
    stage.TapAt(TapPosition(2));
    stage.WaitFor(dailyReward, 10);
    HideUIEvent(dailyReward + ".prefab");
    stage.WaitSeconds(1);
    EXPECT_THAT(tapped, testing::IsEmpty());
    stage.TapAt(TapPosition(1));
    EXPECT_THAT(tapped, testing::ElementsAre(Building(1)->Name()));
}

TEST_F(CityMap, IgnoresABuildingThatMovesAwayBeforeTheFingerIsLifted) {
    EnterCityAndCloseDailyReward();
    BigWorld_Event::OnCameraMove(5);
    stage.WaitSeconds(2.2f);  // until the middle of the flight
    std::vector<std::string> tapped;
    // Replaces the handler of the city, so that taps open no windows.
    BigWorld_Event::OnClick = Bind([&](const std::string& building) { tapped.push_back(building); });
    auto finger = TapPosition(5);
    stage.Press(finger);
    stage.WaitSeconds(0.3f);
    auto underFinger = CastRay(Camera::Main()->ScreenToRay(finger)).object;
    ASSERT_TRUE(!underFinger || underFinger->Parent() != Building(5)) << "the camera must have moved on";
    stage.Release();
    stage.Frame();
    EXPECT_THAT(tapped, testing::Not(testing::Contains(Building(5)->Name())));
}

TEST_F(CityMap, MovesByGesturesWithinItsBounds) {
    EnterCityAndCloseDailyReward();
    auto swipe = [&](const Vec2& delta) {
        stage.Press(screenCentre);
        stage.Move(screenCentre + delta, 0.2f);
        stage.Release();
        stage.WaitSeconds(1);
    };
    // Zooms in until the bounds stop the camera.
    int notches = 0;
    for (auto before = CameraPosition(); notches == 0 || !Near(CameraPosition(), before); ++notches) {
        before = CameraPosition();
        stage.Zoom(screenCentre, 1);
        stage.WaitSeconds(1);
    }
    // The last notch didn't move the camera.
    EXPECT_THAT(notches - 1, testing::AllOf(testing::Ge(4), testing::Le(8)))
        << "number of notches until the camera is nearest";

    auto start = CameraPosition();
    swipe({200, 30});
    EXPECT_LT(CameraPosition().x, start.x - 0.1f);
    EXPECT_NEAR(CameraPosition().z, start.z, 0.01f) << "must only move along the main axis of the swipe";
    start = CameraPosition();
    swipe({0, 100});
    EXPECT_LT(CameraPosition().z, start.z - 0.1f);

    auto bounds = Camera::Main()->Get<BigWorldCameraParam>();
    // Swipes in turn to the right and up, many times, would move the camera far beyond its bounds.
    for (int i = 0; i < 30; ++i) swipe(i % 2 ? Vec2(300, 0) : Vec2(0, 250));
    EXPECT_FALSE(bounds->IsOutBounds(CameraPosition()));
    start = CameraPosition();
    stage.Zoom(screenCentre, -100);
    stage.WaitSeconds(1);
    EXPECT_TRUE(Near(CameraPosition(), start)) << "a step beyond the bounds must be ignored, not shortened";
}

TEST_F(CityMap, IgnoresGesturesThatBeginOnAWindow) {
    stage.EnterCity();
    auto start = CameraPosition();
    int tapped = 0;
    BigWorld_Event::OnClick += Bind([&](const std::string&) { ++tapped; });
    // Swipes with one and with two fingers, and turns the mouse wheel. All begin on a widget of a window.
    auto tryGestures = [&](const std::string& window, const std::string& id, const Vec2& secondFinger) {
        Vec2 widget = AutoPlayer::CentreOf(*stage.Find(window, id));
        for (int fingers : {1, 2}) {
            stage.Press(widget);
            if (fingers == 2) stage.Press(secondFinger, /*finger=*/1);
            stage.Move(screenCentre, 0.6f);  // too slow for a click
            if (fingers == 2) {
                stage.Move({300, 320}, 0.1f, /*finger=*/1);
                stage.Release(/*finger=*/1);
            }
            stage.Release();
        }
        stage.Zoom(widget, 1);
        stage.WaitSeconds(0.5f);
        EXPECT_TRUE(Near(CameraPosition(), start)) << window << " " << id;
    };
    ASSERT_THAT(stage.Windows(), testing::Contains(dailyReward));
    const Vec2 onThePanel{900, 500}, besideThePanel{110, 290};  // Both points are on the window.
    tryGestures(dailyReward, "btn_buy", onThePanel);
    tryGestures(dailyReward, "Image_3", besideThePanel);
    HideUIEvent(dailyReward + ".prefab");
    stage.WaitSeconds(1);
    Vec2 tabBar = AutoPlayer::CentreOf(*stage.Find(mainScreen, "Panel_down:grid:Toggle_3"));
    for (int tab = 0; tab < 7; ++tab)
        tryGestures(mainScreen, "Panel_down:grid:Toggle_" + std::to_string(tab), tabBar);
    for (auto* id :
         {"Panel_top:person", "Panel_top:Image_energy", "Panel_top:Image_coin", "Panel_top:Image_cash"})
        tryGestures(banner, id, tabBar);
    EXPECT_EQ(tapped, 0);
    stage.Zoom(screenCentre, 1);
    stage.WaitSeconds(0.5f);
    EXPECT_FALSE(Near(CameraPosition(), start)) << "gestures beside the windows must still move the camera";
}

// Taps each building from the camera position that belongs to it.
TEST_F(CityMap, ReportsTapsOnEveryBuilding) {
    EnterCityAndCloseDailyReward();
    for (auto* row : ConfBuilding::Array()) {
        std::string tapped;
        SafeAction<const std::string&> listen = Bind([&](const std::string& node) { tapped = node; });
        BigWorld_Event::OnCameraMove(row->id);
        stage.WaitSeconds(flightSeconds + 2.5f);  // until the camera has stopped turning, too
        BigWorld_Event::OnClick += listen;
        stage.TapAt(TapPosition(row->id));
        BigWorld_Event::OnClick -= listen;
        EXPECT_EQ(tapped, row->lockResource);
        stage.WaitSeconds(0.5f);
        for (auto& window : stage.Windows())
            if (window == messageWindow || window == unlockWindow) HideUIEvent(window + ".prefab");
        stage.WaitSeconds(0.5f);
    }
}

TEST_F(CityMap, ATapOnALockedBuildingShowsWhatUnlocksIt) {
    EnterCityAndCloseDailyReward();
    bool isTaskComplete = false;
    int64_t checkedTask = 0;
    GameHooks::Story::IsTaskComplete = Bind([&](int64_t task, const SafeAction<bool>& reply) {
        checkedTask = task;
        reply(isTaskComplete);
    });
    // Returns the text of the message that opens, the name of the unlock window, or "" if nothing opens.
    auto tap = [&](int64_t building) -> std::string {
        BigWorld_Event::OnClick(Building(building)->Name());
        stage.WaitSeconds(1);
        auto windows = stage.Windows();
        if (windows.back() == unlockWindow) {
            HideUIEvent(unlockWindow + ".prefab");
            stage.WaitSeconds(1);
            return unlockWindow;
        }
        if (windows.back() != messageWindow) return "";
        auto text = stage.Text(messageWindow, "Panel_use:content");
        stage.Tap(messageWindow, "Panel_use:one:btn0");
        stage.WaitSeconds(1);
        return text;
    };
    EXPECT_EQ(tap(1), "") << "an unlocked building must not react";
    EXPECT_EQ(tap(2), unlockWindow) << "the player can unlock this building";
    auto& row = const_cast<ConfBuilding&>(*ConfBuilding::Get(5));
    row.unlockLevel = 5, row.unlockTask = 0;
    EXPECT_EQ(tap(5), LocalizeModule::GetString("map_clock_level", {"5"}));
    ReceiveStatus(7, ConfBuilding::unlocked);
    EXPECT_EQ(tap(7), LocalizeModule::GetString("group_unlock_future_tips"))
        << "this building has no content yet";

    row.unlockTask = 1001;
    auto task = LocalizeModule::GetString("task.desk");
    EXPECT_EQ(tap(5), LocalizeModule::GetString("map_clock_level_mission", {"5", task}));
    EXPECT_EQ(checkedTask, 1001);
    row.unlockLevel = 1;
    EXPECT_EQ(tap(5), LocalizeModule::GetString("group_unlock_tips", {task}));
    isTaskComplete = true;
    EXPECT_EQ(tap(5), "") << "the server hasn't allowed the unlock yet";

    GuidNewManager::Instance().SyncProgress(0);  // as if the player had completed nothing of the tutorial
    EXPECT_EQ(tap(2) + tap(5) + tap(7), "")
        << "no building must react before the tutorial has introduced the city";
}

// The scene object "wall" marks a building that the player can unlock, but "walls" are the building's walls.
TEST_F(CityMap, AnUnlockHidesTheMarkerAndChangesTheMaterials) {
    EnterCityAndCloseDailyReward();
    auto marker = Building(2)->Find("wall");
    EXPECT_TRUE(marker->IsActive());
    ReceiveStatus(2, ConfBuilding::unlocked);
    EXPECT_FALSE(marker->IsActive());
    EXPECT_EQ(Building(2)->Find("walls")->Get<MeshRenderer>()->SharedMaterial()->name,
              "cafe_walls_clone.mat");
}

TEST_F(CityMap, ScalesTheUnlockEffectForEachBuilding) {
    EnterCityAndCloseDailyReward();
    auto effect = City()->Find("chengshiditu_jianzhujiesuo_UV");
    auto originalScale = effect->Child(0)->GetTransform()->LocalScale();
    for (int64_t building : {2, 3}) {
        auto scale = Vec3(static_cast<float>(building));  // any value that differs
        Building(building)->Get<BigWorldGroupData>()->m_EffectScale = scale;
        BigWorld_Event::OnUnLock(Building(building)->Name());
        // A reply that arrives during the animation doesn't interrupt it.
        ReceiveStatus(building, ConfBuilding::unlocked);
        EXPECT_TRUE(stage.Until([&] { return effect->IsActive(); }, 6));
        EXPECT_TRUE(Near(effect->Child(0)->GetTransform()->LocalScale(), originalScale * scale));
        EXPECT_TRUE(stage.Until([&] { return !effect->IsActive(); }, 3));
        EXPECT_FALSE(Building(building)->Get<BigWorldGroupData>())
            << "an unlocked building doesn't need the unlock animation any more";
    }
}

TEST_F(CityMap, TheUnlockWindowShowsThePriceInItsCurrency) {
    EnterCityAndCloseDailyReward();
    const std::string price = "btn_unlock:Image:", single = price + "cash_single";
    auto& row = const_cast<ConfBuilding&>(*ConfBuilding::Get(2));
    for (auto [coin, cash] : {std::pair(100, 0), {0, 30}, {800, 10}}) {
        SCOPED_TRACE(testing::Message() << coin << " coins, " << cash << " diamonds");
        row.coin = coin, row.cash = cash;
        ShowUIEventWithParam(EngineCore::OpenUIParams{.UIName = unlockWindow + ".prefab", .Param = row.id});
        stage.WaitFor(unlockWindow);
        stage.WaitSeconds(1);
        bool costsBoth = coin && cash;
        EXPECT_EQ(stage.Find(unlockWindow, single)->IsActive(), !costsBoth);
        if (costsBoth) {
            EXPECT_EQ(stage.Text(unlockWindow, price + "coin:Text"), std::to_string(coin));
            EXPECT_EQ(stage.Text(unlockWindow, price + "cash:Text"), std::to_string(cash));
        } else {
            EXPECT_EQ(stage.Text(unlockWindow, single + ":Text"), std::to_string(coin + cash));
            EXPECT_EQ(stage.Find(unlockWindow, single)->Get<KXGUI::LazyLoadImage>()->SpriteName(),
                      coin ? GameConst::COIN_ICON : GameConst::CASH_ICON);
        }
        HideUIEvent(unlockWindow + ".prefab");
        stage.WaitUntilGone(unlockWindow);
    }
}

TEST_F(CityMap, ARejectedUnlockCostsNothing) {
    EnterCityAndCloseDailyReward();
    NetWorkEvents::SendMsg = Bind([](const NetWorkEvents::Request& request) {
        SCBuildingUnlockResp rejection;
        rejection.mutable_responsestatus()->set_code(1);  // a parameter is wrong
        if (dynamic_cast<const CSBuildingUnlockReq*>(request.get())) Receive(rejection);
    });
    auto player = GlobalInfo::MY_PLAYER_INFO();
    auto coin = player->Coin(), cash = player->Cash();
    // Building 7 costs both coins and diamonds.
    ShowUIEventWithParam(EngineCore::OpenUIParams{.UIName = unlockWindow + ".prefab", .Param = int64_t(7)});
    stage.WaitFor(unlockWindow);
    stage.WaitSeconds(1);
    ExpectErrorLine("a parameter is wrong");
    stage.Tap(unlockWindow, "btn_unlock");
    stage.WaitFor(messageWindow);
    EXPECT_THAT(stage.Windows(), testing::Contains(unlockWindow));
    EXPECT_EQ(player->Coin(), coin);
    EXPECT_EQ(player->Cash(), cash);
}

// Records the analytics events about buildings, as the building's id and the step.
struct BuildingEventRecorder final : AnalyticsService {
    static inline std::vector<std::string> events;
    void Event(const std::string& name, const Texts& texts) override {
        std::string event;
        for (auto& [key, value] : texts)
            if (key.starts_with("af_content")) event += value + " ";
        if (name == "build_plan") events.push_back(event);
    }
};
// "canlock" means that a building can be unlocked, "locked" that it has been unlocked.
TEST(CityAnalytics, ReportsEachStepOfABuildingOnce) {
    AnalyticsService::Use("attribution", std::make_unique<BuildingEventRecorder>());
    ClientStage stage;
    stage.EnterCity();
    BigWorldManager::Instance().EnterBigWorld();
    stage.WaitSeconds(1);
    EXPECT_THAT(BuildingEventRecorder::events, testing::ElementsAre("2 canlock "));
    BigWorld_Event::OnUnLock(Building(2)->Name());
    stage.WaitSeconds(6);
    ReceiveStatus(2, ConfBuilding::unlocked);
    EXPECT_THAT(BuildingEventRecorder::events, testing::ElementsAre("2 canlock ", "2 locked "));
}

// The tutorial's icons over buildings.
struct CityIcons : CityMap {
    CityIcons() { EnterCityAndCloseDailyReward(); }
    std::vector<Weak<SceneObject>> Icons() {
        std::vector<Weak<SceneObject>> shown;
        for (auto& icon : stage.Find(iconWindow, "Top")->Children())
            if (icon->IsActive()) shown.push_back(icon);
        return shown;
    }
};

TEST_F(CityIcons, StayOverTheirBuildingWhileTheCameraMoves) {
    BigWorld_Event::OnShowBuildTopUI(2, "top");
    BigWorld_Event::OnShowBuildTopUI(1, "top");
    ASSERT_EQ(Icons().size(), 1) << "a new icon must replace the previous one";
    auto icon = Icons()[0], roof = Building(1)->Find("top");
    auto isOverRoof = [&] { return glm::distance(AutoPlayer::CentreOf(*icon), ScreenPosition(*roof)) < 1; };
    EXPECT_TRUE(isOverRoof());

    Building(5)->Find("center")->GetTransform()->SetLocalEuler({30, 20, 0});  // lets the camera turn, too
    BigWorld_Event::OnCameraMove(5);
    for (int frame = 0; frame < 400; ++frame) {  // more than the 6 s until the camera has stopped
        stage.Frame();
        ASSERT_TRUE(isOverRoof()) << "frame " << frame;
    }
    int updates = 0;
    BigWorld_Event::OnReflashScreen += Bind([&] { ++updates; });
    stage.WaitSeconds(1);
    EXPECT_EQ(updates, 0) << "no updates must follow after the camera has stopped";
}

TEST_F(CityIcons, DisappearWithTheirWindow) {
    BigWorld_Event::OnShowBuildTopUI(1, "top");
    HideUIEvent(iconWindow + ".prefab");
    stage.WaitSeconds(1);
    ShowUIEvent(iconWindow + ".prefab");
    stage.WaitSeconds(1);
    EXPECT_TRUE(Icons().empty());
    // A moving camera updates the icon's position. This must cause no error if there is no icon.
    BigWorld_Event::OnCameraMove(1);
    stage.WaitSeconds(flightSeconds + 1);
}

TEST_F(CityIcons, OpenTheFirstSearchOrTheUnlockWindow) {
    std::vector<int64_t> opened;
    GameHooks::Story::OpenSearchStart =
        Bind([&](int64_t scene, const Weak<ChapterInfo>&) { opened.push_back(scene); });
    for (int64_t building : {1, 2}) {
        BigWorld_Event::OnShowBuildTopUI(building, "top");
        stage.WaitSeconds(0.5f);
        stage.TapAt(AutoPlayer::CentreOf(*Icons().at(0)));
    }
    EXPECT_THAT(opened, testing::ElementsAre(10141));  // the first scene of the first case
    stage.WaitFor(unlockWindow);
}

TEST_F(CityIcons, CanBeHiddenByNodePath) {
    auto chimney = SceneObject::Create("chimney", Building(1)->Find("roof").Get());
    BigWorld_Event::OnShowBuildTopUI(1, "roof/chimney");
    EXPECT_EQ(Icons().size(), 1);
    BigWorld_Event::OnHideBuidTopUI(1, "roof/chimney");
    EXPECT_TRUE(Icons().empty());
}

TEST_F(CityIcons, WaitForTheirWindowUntilTheCityIsCleared) {
    int shownIcons = 0;
    BigWorld_Event::OnBuildTopUIByObj += Bind([&](int64_t, const Weak<SceneObject>&) { ++shownIcons; });
    auto requestIconWhileWindowIsClosed = [&] {
        HideUIEvent(iconWindow + ".prefab");
        stage.WaitSeconds(1);
        BigWorld_Event::OnShowBuildTopUI(1, "top");
    };
    auto openWindow = [&] {
        ShowUIEvent(iconWindow + ".prefab");
        stage.WaitSeconds(1);
    };
    requestIconWhileWindowIsClosed();
    openWindow();
    EXPECT_EQ(shownIcons, 1);

    requestIconWhileWindowIsClosed();
    BigWorldManager::Instance().ClearBigWorld();
    openWindow();
    EXPECT_EQ(shownIcons, 1) << "no icon must appear after the city was cleared";
}

}  // namespace
