// The city map: its camera, its buildings and its windows.
#include <gmock/gmock.h>

#include "client/GameHooks.h"
#include "client/player/GuidNewManager.h"
#include "client/player/PlayerInfo.h"
#include "client/session/GlobalInfo.h"
#include "config/data/BigWorldData.h"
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
#include "ui/windows/FrameMgr.h"

using namespace QuarinGame;
using namespace Platform;
using namespace GameEvents;
using EngineCore::EngineCoreEvents::ResourceEvent::LoadAdditiveScene;
using EngineCore::EngineCoreEvents::UIEvent::HideUIEvent;
using EngineCore::EngineCoreEvents::UIEvent::ShowUIEvent;
using EngineCore::EngineCoreEvents::UIEvent::ShowUIEventWithParam;

namespace {

const std::string home = "UI_mainpanel_1", banner = "UI_mainpanel_toparea", icons = "UI_build_top",
                  unlocking = "UI_unlockbuilding_animate";

Weak<SceneObject> City() { return Scenes::FindWithTag("sceneRoot"); }
Weak<SceneObject> Building(int64_t id) { return City()->Find(ConfBuilding::Get(id)->lockResource); }
Vec3 CameraPosition() { return Camera::Main()->GetTransform()->Position(); }
Vec3 Centre(int64_t id) { return Building(id)->Find("center")->GetTransform()->Position(); }

void ReceiveStatus(int64_t building, int32_t status) {
    SCBuildingListResp reply;
    auto* info = reply.add_infos();
    info->set_buildingid(building);
    info->set_status(status);
    Receive(reply);
}

struct CityMap : testing::Test {
    ClientStage stage;

    // Enters a city whose scene lacks one object.
    void EnterCityWithout(const std::function<Weak<SceneObject>()>& what) {
        stage.ReachLogin();
        auto load = LoadAdditiveScene;
        LoadAdditiveScene = Bind(nullptr, [=](const std::string& name, const SafeAction<>& loaded) {
            load(name, Bind(nullptr, [=] {
                     DestroyNow(what());
                     loaded();
                 }));
        });
        stage.Tap("UI_login_1", "btn_play");
        stage.WaitFor(home, 60);
        stage.Run(2);
    }
    // Returns during the first flight of the camera, before the main screen opens.
    void EnterFirstFlight() {
        stage.ReachLogin();
        stage.Tap("UI_login_1", "btn_play");
        stage.WaitFor("UI_Loading_1");
        stage.WaitUntilGone("UI_Loading_1", 60);
        stage.Run(2);
    }
    void EnterCityAlone() {
        stage.EnterCity();
        HideUIEvent("UI_dailyattendance.prefab");
        stage.Run(1);
    }
    static Vec2 OnScreen(const SceneObject& thing) {
        return Vec2(Camera::Main()->WorldToScreen(thing.GetTransform()->Position()));
    }
};

struct Missing {
    const char *what, *error;
    Weak<SceneObject> (*find)();
};
struct CityMapWithout : CityMap, testing::WithParamInterface<Missing> {};
const char* const noFlight = "the camera can't fly to building 1";
INSTANTIATE_TEST_SUITE_P(
    , CityMapWithout,
    testing::Values(Missing{"Centre", noFlight, [] { return Building(1)->Find("center"); }},
                    Missing{"Camera", noFlight, [] { return Camera::Main()->Owner(); }},
                    Missing{"Building", "the city has no Group004", [] { return Building(4); }}),
    [](auto& info) { return info.param.what; });
TEST_P(CityMapWithout, StillOpensTheMainScreen) {
    ExpectErrorLine(GetParam().error);
    EnterCityWithout(GetParam().find);
    EXPECT_THAT(stage.Windows(), testing::IsSupersetOf({icons, home, banner}));
}

TEST_F(CityMap, OpensTheMainScreenEvenIfTheFirstFlightIsInterrupted) {
    EnterFirstFlight();
    BigWorldManager::Instance().LoadBigWorld("", true, 5);
    stage.WaitFor(home, 10);
    EXPECT_TRUE(Near(CameraPosition(), Centre(5)));
}

TEST_F(CityMap, FliesInOnlyTheFirstTime) {
    EnterCityAlone();
    BigWorldManager::Instance().EnterBigWorld();
    stage.Run(1);
    EXPECT_THAT(stage.Windows(), testing::ElementsAre(icons, home, banner)) << "no loading screen";

    BigWorldManager::Instance().ClearBigWorld();
    EngineCore::EngineCoreEvents::ResourceEvent::LeaveScene();
    EngineCore::FrameMgr::Instance().HideAllFrames();
    stage.Run(1);
    BigWorldManager::Instance().LoadBigWorld("UI_bag_1.prefab", true, 1);
    stage.WaitFor("UI_Loading_1");
    stage.WaitUntilGone("UI_Loading_1", 60);
    stage.Run(0.5f);
    EXPECT_THAT(stage.Windows(), testing::IsSupersetOf({icons, home, banner})) << "without a second flight";
}

TEST_F(CityMap, IgnoresGesturesDuringAFlight) {
    EnterCityAlone();
    BigWorld_Event::OnCameraMove(5);
    stage.Run(3.5f);
    stage.Press({700, 300});
    stage.Move({400, 300}, 0.2f);
    stage.Release();
    stage.Pinch({568, 320}, 1);
    stage.Run(3);
    EXPECT_TRUE(Near(CameraPosition(), Centre(5)));
}

TEST_F(CityMap, EnablesTapsWhenTheFirstFlightHasArrived) {
    EnterFirstFlight();
    std::vector<std::string> tapped;
    BigWorld_Event::OnClick +=
        Bind(nullptr, [&](const std::string& building) { tapped.push_back(building); });
    stage.TapAt(OnScreen(*Building(2)) + Vec2(0, 25));
    stage.WaitFor("UI_dailyattendance", 10);
    HideUIEvent("UI_dailyattendance.prefab");
    stage.Run(1);
    EXPECT_THAT(tapped, testing::IsEmpty());
    stage.TapAt(OnScreen(*Building(1)) + Vec2(0, 25));
    EXPECT_THAT(tapped, testing::ElementsAre(Building(1)->Name()));
}

TEST_F(CityMap, ReportsTheBuildingUnderTheFingerAtTheRelease) {
    EnterCityAlone();
    BigWorld_Event::OnCameraMove(5);
    stage.Run(2.2f);
    std::vector<std::string> tapped;
    BigWorld_Event::OnClick = Bind(nullptr, [&](const std::string& building) { tapped.push_back(building); });
    auto at = OnScreen(*Building(5)) + Vec2(0, 25);
    stage.Press(at);
    stage.Run(0.3f);
    auto under = CastRay(Camera::Main()->ScreenToRay(at)).object;
    ASSERT_TRUE(!under || under->Parent() != Building(5)) << "the camera has moved on";
    stage.Release();
    stage.Frame();
    EXPECT_THAT(tapped, testing::Not(testing::Contains(Building(5)->Name())));
}

TEST_F(CityMap, MovesByGesturesWithinItsBounds) {
    EnterCityAlone();
    auto swipe = [&](const Vec2& way) {
        stage.Press({568, 320});
        stage.Move(Vec2(568, 320) + way, 0.2f);
        stage.Release();
        stage.Run(1);
    };
    auto start = CameraPosition();
    int notches = 0;
    for (auto before = start; notches == 0 || !Near(CameraPosition(), before); ++notches) {
        before = CameraPosition();
        stage.Pinch({568, 320}, 1);
        stage.Run(1);
    }
    EXPECT_THAT(notches - 1, testing::AllOf(testing::Ge(4), testing::Le(8))) << "from far to near";
    start = CameraPosition();
    swipe({200, 30});
    EXPECT_LT(CameraPosition().x, start.x - 0.1f);
    EXPECT_NEAR(CameraPosition().z, start.z, 0.01f) << "along one axis only";
    start = CameraPosition();
    swipe({0, 100});
    EXPECT_LT(CameraPosition().z, start.z - 0.1f);

    auto bounds = Camera::Main()->Get<BigWorldCameraParam>();
    for (int i = 0; i < 30; ++i) swipe({i % 2 ? 300 : 0, i % 2 ? 0 : 250});
    EXPECT_FALSE(bounds->IsOutBounds(CameraPosition()));
    start = CameraPosition();
    stage.Pinch({568, 320}, -100);
    stage.Run(1);
    EXPECT_TRUE(Near(CameraPosition(), start)) << "a step out of the bounds is refused as a whole";
}

TEST_F(CityMap, IgnoresGesturesThatBeginOnAWindow) {
    stage.EnterCity();
    auto start = CameraPosition();
    int tapped = 0;
    BigWorld_Event::OnClick += Bind(nullptr, [&](const std::string&) { ++tapped; });
    auto disturb = [&](const std::string& window, const std::string& id, const Vec2& second) {
        Vec2 at = AutoPlayer::CentreOf(*stage.Find(window, id));
        for (int fingers : {1, 2}) {
            stage.Press(at);
            if (fingers == 2) stage.Press(second, 1);
            stage.Move({568, 320}, 0.6f);  // too slow for a click
            if (fingers == 2) stage.Move({300, 320}, 0.1f, 1), stage.Release(1);
            stage.Release();
        }
        stage.Pinch(at, 1);
        stage.Run(0.5f);
        EXPECT_TRUE(Near(CameraPosition(), start)) << window << " " << id;
    };
    ASSERT_THAT(stage.Windows(), testing::Contains("UI_dailyattendance"));
    disturb("UI_dailyattendance", "btn_buy", {900, 500});
    disturb("UI_dailyattendance", "Image_3", {110, 290});
    HideUIEvent("UI_dailyattendance.prefab");
    stage.Run(1);
    Vec2 bar = AutoPlayer::CentreOf(*stage.Find(home, "Panel_down:grid:Toggle_3"));
    for (int tab = 0; tab < 7; ++tab) disturb(home, "Panel_down:grid:Toggle_" + std::to_string(tab), bar);
    for (auto* id :
         {"Panel_top:person", "Panel_top:Image_energy", "Panel_top:Image_coin", "Panel_top:Image_cash"})
        disturb(banner, id, bar);
    EXPECT_EQ(tapped, 0);
    stage.Pinch({568, 320}, 1);
    stage.Run(0.5f);
    EXPECT_FALSE(Near(CameraPosition(), start)) << "gestures between the windows still move it";
}

// Taps each building from the camera position that belongs to it.
TEST_F(CityMap, ReportsTapsOnEveryBuilding) {
    EnterCityAlone();
    for (auto* row : ConfBuilding::Array()) {
        std::string tapped;
        SafeAction<const std::string&> listen =
            Bind(nullptr, [&](const std::string& node) { tapped = node; });
        BigWorld_Event::OnCameraMove(row->id);
        stage.Run(6.5f);
        BigWorld_Event::OnClick += listen;
        stage.TapAt(OnScreen(*Building(row->id)) + Vec2(0, 25));
        BigWorld_Event::OnClick -= listen;
        EXPECT_EQ(tapped, row->lockResource);
        stage.Run(0.5f);
        for (auto& window : stage.Windows())
            if (window == "UI_popup_0" || window == unlocking) HideUIEvent(window + ".prefab");
        stage.Run(0.5f);
    }
}

TEST_F(CityMap, ALockedBuildingTellsWhatUnlocksIt) {
    EnterCityAlone();
    bool isDone = false;
    int64_t asked = 0;
    GameHooks::Story::IsTaskComplete = Bind(nullptr, [&](int64_t task, const SafeAction<bool>& answer) {
        asked = task;
        answer(isDone);
    });
    auto answer = [&](int64_t building) -> std::string {
        BigWorld_Event::OnClick(Building(building)->Name());
        stage.Run(1);
        auto windows = stage.Windows();
        if (windows.back() == unlocking) return HideUIEvent(unlocking + ".prefab"), stage.Run(1), unlocking;
        if (windows.back() != "UI_popup_0") return "";
        auto text = stage.Text("UI_popup_0", "Panel_use:content");
        stage.Tap("UI_popup_0", "Panel_use:one:btn0");
        stage.Run(1);
        return text;
    };
    EXPECT_EQ(answer(1), "") << "it is unlocked";
    EXPECT_EQ(answer(2), unlocking);
    EXPECT_EQ(answer(5), "This door opens at level 5.");
    ReceiveStatus(7, 1);
    EXPECT_EQ(answer(7), "There is a sign on the door: \"Back another season.\"");

    auto& row = const_cast<ConfBuilding&>(*ConfBuilding::Get(5));
    row.unlockTask = 1001;
    EXPECT_THAT(answer(5), testing::StartsWith("First reach level 5, and "));
    EXPECT_EQ(asked, 1001);
    row.unlockLevel = 1;
    EXPECT_THAT(answer(5), testing::StartsWith("First finish "));
    isDone = true;
    EXPECT_EQ(answer(5), "");

    GuidNewManager::Instance().SyncProgress(0);
    EXPECT_EQ(answer(2) + answer(5) + answer(7), "") << "before the tutorial has introduced the city";
}

TEST_F(CityMap, AnUnlockedBuildingHasNoWall) {
    EnterCityAlone();
    auto wall = Building(2)->Find("wall");
    EXPECT_TRUE(wall->IsActive());
    ReceiveStatus(2, 1);
    EXPECT_FALSE(wall->IsActive());
    EXPECT_EQ(Building(2)->Find("walls")->Get<MeshRenderer>()->SharedMaterial()->name,
              "cafe_walls_clone.mat");
}

TEST_F(CityMap, ScalesTheUnlockEffectForEachBuilding) {
    EnterCityAlone();
    auto sparks = City()->Find("chengshiditu_jianzhujiesuo_UV");
    auto authored = sparks->Child(0)->GetTransform()->LocalScale();
    for (int64_t building : {2, 3}) {
        auto size = Vec3(static_cast<float>(building));
        Building(building)->Get<BigWorldGroupData>()->m_EffectScale = size;
        BigWorld_Event::OnUnLock(Building(building)->Name());
        ReceiveStatus(building, 1);  // a list that arrives during the effect must not interrupt it
        EXPECT_TRUE(stage.Until([&] { return sparks->IsActive(); }, 6));
        EXPECT_TRUE(Near(sparks->Child(0)->GetTransform()->LocalScale(), authored * size));
        EXPECT_TRUE(stage.Until([&] { return !sparks->IsActive(); }, 3));
        EXPECT_FALSE(Building(building)->Get<BigWorldGroupData>());
    }
}

TEST_F(CityMap, ARefusedUnlockCostsNothing) {
    EnterCityAlone();
    NetWorkEvents::SendMsg = Bind(nullptr, [](const NetWorkEvents::Request& request) {
        SCBuildingUnlockResp refusal;
        refusal.mutable_responsestatus()->set_code(1);
        if (dynamic_cast<const CSBuildingUnlockReq*>(request.get())) Receive(refusal);
    });
    auto player = GlobalInfo::MY_PLAYER_INFO();
    auto coin = player->Coin(), cash = player->Cash();
    ShowUIEventWithParam(EngineCore::OpenUIParams{.UIName = unlocking + ".prefab", .Param = int64_t(7)});
    stage.WaitFor(unlocking);
    stage.Run(1);
    EXPECT_EQ(stage.Text(unlocking, "btn_unlock:Image:cash:Text"), "10");
    EXPECT_EQ(stage.Text(unlocking, "btn_unlock:Image:coin:Text"), "800");
    EXPECT_FALSE(stage.Find(unlocking, "btn_unlock:Image:cash_single")->IsActive());
    ExpectErrorLine("a parameter is wrong");
    stage.Tap(unlocking, "btn_unlock");
    stage.WaitFor("UI_popup_0");
    EXPECT_THAT(stage.Windows(), testing::Contains(unlocking));
    EXPECT_EQ(player->Coin(), coin);
    EXPECT_EQ(player->Cash(), cash);
}

// Records the analytics events on buildings.
struct PlanRecorder final : AnalyticsService {
    static inline std::vector<std::string> plans;
    void Event(const std::string& name, const Texts& texts) override {
        std::string plan;
        for (auto& [key, value] : texts)
            if (key.starts_with("af_content")) plan += value + " ";
        if (name == "build_plan") plans.push_back(plan);
    }
};
TEST(CityAnalytics, ReportsEachStepOfABuildingOnce) {
    AnalyticsService::Use("attribution", std::make_unique<PlanRecorder>());
    ClientStage stage;
    stage.EnterCity();
    BigWorldManager::Instance().EnterBigWorld();
    stage.Run(1);
    EXPECT_THAT(PlanRecorder::plans, testing::ElementsAre("2 canlock "));
    BigWorld_Event::OnUnLock(Building(2)->Name());
    stage.Run(6);
    ReceiveStatus(2, 1);
    EXPECT_THAT(PlanRecorder::plans, testing::ElementsAre("2 canlock ", "2 locked "));
}

struct CityIcons : CityMap {
    CityIcons() { EnterCityAlone(); }
    std::vector<Weak<SceneObject>> Icons() {
        std::vector<Weak<SceneObject>> shown;
        for (auto& icon : stage.Find(icons, "Top")->Children())
            if (icon->IsActive()) shown.push_back(icon);
        return shown;
    }
};

TEST_F(CityIcons, FollowTheCamera) {
    BigWorld_Event::OnShowBuildTopUI(2, "top");
    BigWorld_Event::OnShowBuildTopUI(1, "top");
    ASSERT_EQ(Icons().size(), 1) << "one at a time";
    auto icon = Icons()[0], roof = Building(1)->Find("top");
    auto isOverRoof = [&] { return glm::distance(AutoPlayer::CentreOf(*icon), OnScreen(*roof)) < 1; };
    EXPECT_TRUE(isOverRoof());

    // The flight takes 4 seconds; the camera turns for 2 more.
    Building(5)->Find("center")->GetTransform()->SetLocalEuler({30, 20, 0});
    BigWorld_Event::OnCameraMove(5);
    for (int frame = 0; frame < 400; ++frame) {
        stage.Frame();
        ASSERT_TRUE(isOverRoof()) << "frame " << frame;
    }
    int moves = 0;
    BigWorld_Event::OnReflashScreen += Bind(nullptr, [&] { ++moves; });
    stage.Run(1);
    EXPECT_EQ(moves, 0) << "the camera doesn't move";

    HideUIEvent(icons + ".prefab");
    stage.Run(1);
    ShowUIEvent(icons + ".prefab");
    stage.Run(1);
    EXPECT_TRUE(Icons().empty());
    BigWorld_Event::OnCameraMove(1);
    stage.Run(5);
}

TEST_F(CityIcons, OpenTheFirstSearchOrTheUnlockWindow) {
    std::vector<int64_t> opened;
    GameHooks::Story::OpenSearchStart =
        Bind(nullptr, [&](int64_t scene, const Weak<ChapterInfo>&) { opened.push_back(scene); });
    for (int64_t building : {1, 2}) {
        BigWorld_Event::OnShowBuildTopUI(building, "top");
        stage.Run(0.5f);
        stage.TapAt(AutoPlayer::CentreOf(*Icons().at(0)));
    }
    EXPECT_THAT(opened, testing::ElementsAre(10141));
    stage.WaitFor("UI_unlockbuilding_animate");
}

TEST_F(CityIcons, AreHiddenByTheNameOfTheirNode) {
    auto chimney = SceneObject::Create("chimney", Building(1)->Find("roof").Get());
    BigWorld_Event::OnShowBuildTopUI(1, "roof/chimney");
    EXPECT_EQ(Icons().size(), 1);
    BigWorld_Event::OnHideBuidTopUI(1, "roof/chimney");
    EXPECT_TRUE(Icons().empty());
}

TEST_F(CityIcons, WaitForTheirWindowUntilTheCityIsCleared) {
    int pinned = 0;
    BigWorld_Event::OnBuildTopUIByObj += Bind(nullptr, [&](int64_t, const Weak<SceneObject>&) { ++pinned; });
    for (bool cityEnds : {false, true}) {
        HideUIEvent(icons + ".prefab");
        stage.Run(1);
        BigWorld_Event::OnShowBuildTopUI(1, "top");
        if (cityEnds) BigWorldManager::Instance().ClearBigWorld();
        ShowUIEvent(icons + ".prefab");
        stage.Run(1);
        EXPECT_EQ(pinned, 1);
    }
}

}  // namespace
