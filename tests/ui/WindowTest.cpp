#include <gtest/gtest.h>

#include "engine/kernel/TimeModule.h"
#include "events/BridgeEvent.h"
#include "events/UIEvent.h"
#include "events/game/GuidWindowEvents.h"
#include "support/ErrorLines.h"
#include "support/Stage.h"
#include "ui/toolkit/Tweens.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;
using KXGUI::TweenScale;
using KXGUI::UITweener;

namespace {

using Events = std::vector<std::string>;
Events events;  // recorded by the windows below, in order; empty at first, as each test has its own process

// The logic of the window in most tests. Its prefab has a button "bell", which closes the window, a toggle
// "light", and a close button. ShowUIEvent opens a window. HideUIEvent closes it: it plays tweens, becomes
// invisible, and is destroyed after 30 s unless it is opened again.
class DeskUILogic : public UILogicBase {
public:
    static inline bool reopensItself = false;  // when it closes the next time
    ~DeskUILogic() override { events.push_back("destroyed"); }

protected:
    void OnInit() override {
        SetCloseBtnID("close");
        m_bell->AddClickCallBack(Bind<&DeskUILogic::Ring>(this));
    }
    void OnShow(const Value& param) override {
        events.push_back("shown '" + param.Text() + "'");
        if (param.Text() == "close at once") CloseFrame();
    }
    void OnOpenedWhileOpen(const Value& param) override {
        events.push_back("opened while open '" + param.Text() + "'");
    }
    void OnHide() override {  // called before the tweens for hiding
        events.push_back("closing");
        if (std::exchange(reopensItself, false)) UIEvent::ShowUIEvent("test_desk.prefab");
    }
    void Ring() {
        events.push_back("rung");
        CloseFrame();
    }

    Weak<GameButton> m_bell = Make<GameButton>("Panel:bell");
};
REGISTER_WINDOW(DeskUILogic, "test_desk.prefab")

// A window that is never destroyed. It has the same sorting order as the desk, so only one of them can be
// open.
class DoorUILogic final : public UILogicBase {
public:
    DoorUILogic() { AutoDestroy = false; }
};
REGISTER_WINDOW(DoorUILogic, "test_door.prefab")

bool updateThrows = false;  // whether ThrowingUILogic throws an exception in each frame
class ThrowingUILogic final : public UILogicBase {
protected:
    void OnInit() override { NeedUpdateByFrame = true; }
    void Update() override {
        if (updateThrows) throw std::runtime_error("update failed");
    }
};
REGISTER_WINDOW(ThrowingUILogic, "test_throwing.prefab")

// Records its updates, which happen in each frame.
class ClockUILogic final : public UILogicBase {
protected:
    void OnInit() override { NeedUpdateByFrame = NeedLateUpdateByFrame = true; }
    void Update() override { events.push_back("update"); }
    void LateUpdate() override { events.push_back("late update"); }
};
REGISTER_WINDOW(ClockUILogic, "test_clock.prefab")

// Adds a tween that scales the object when its window is shown or hidden.
void AddTween(const Weak<SceneObject>& object, UITweener::Style style, float from, float to, float duration) {
    auto tween = object->Add<TweenScale>();
    tween->style = style;
    tween->from = Vec3(from);
    tween->to = Vec3(to);
    tween->duration = duration;
}

class WindowTest : public testing::Test {
protected:
    WindowTest() {
        constexpr int deskOrder = 50;
        auto desk = stage.CreateWindowPrefab("test_desk.prefab", deskOrder);  // creates only the prefab
        auto panel = AddObject<Image>(*desk, "Panel", {0, 0, 400, 300});
        AddObject<Image, Button>(*panel, "bell");
        AddObject<Image, Toggle>(*panel, "light", {0, 100, 40, 40});
        AddObject<Image, Button>(*desk, "close", {250, 200, 40, 40});
        AddTween(panel, UITweener::Style::OnShow, 0.5f, 1, 0.2f);
        AddTween(panel, UITweener::Style::OnHide, 1, 0.5f, 0.2f);
        stage.CreateWindowPrefab("test_door.prefab", deskOrder);
    }
    // Windows can be opened without ".prefab" in the name, but not closed. stage.Tap() and WaitFor() omit it.
    void Open(const char* param = "") {
        UIEvent::ShowUIEventWithParam({.UIName = "test_desk", .Param = param});
        stage.WaitSeconds(0.03f);  // loads the window; its tweens have just started
    }
    // The class Frame is a window with its logic. Null after the window has been destroyed.
    Weak<Frame> Desk() { return FrameMgr::Instance().GetFrame("test_desk.prefab"); }
    // Paths of objects have "/" where ids of widgets have ":".
    Weak<SceneObject> DeskObject(const char* path) { return Desk()->Root()->Find(path); }
    float PanelScale() { return DeskObject("Panel")->GetTransform()->LocalScale().x; }

    Stage stage;
};

TEST_F(WindowTest, PlaysItsTweensAndIsDestroyedAfter30Seconds) {
    Open("hello");
    EXPECT_LT(PanelScale(), 0.8f);
    stage.WaitSeconds(0.3f);
    EXPECT_FLOAT_EQ(PanelScale(), 1);

    UIEvent::HideUIEvent("test_desk.prefab");
    stage.WaitSeconds(0.1f);
    EXPECT_TRUE(Desk()->Visible());
    EXPECT_LT(PanelScale(), 0.9f);
    stage.WaitSeconds(0.2f);
    EXPECT_FALSE(Desk()->Visible());

    stage.WaitSeconds(29);
    EXPECT_TRUE(Desk()) << "must exist for 30 s after it was closed";
    stage.WaitSeconds(2);
    EXPECT_FALSE(Desk()) << "must be destroyed after 30 s";
    EXPECT_EQ(events, (Events{"shown 'hello'", "closing", "destroyed"}));
    EXPECT_EQ(stage.assetsInUse, 0);
}

TEST_F(WindowTest, ClosesWhileTimersArePaused) {
    Open();
    TimeModule::Instance().Pause = true;
    UIEvent::HideUIEvent("test_desk.prefab");
    stage.WaitSeconds(1);
    EXPECT_FALSE(Desk()->Visible());
}

TEST_F(WindowTest, KeepsItsStateWhenReopened) {
    Open("first");
    auto desk = Desk();
    UIEvent::HideUIEvent("test_desk.prefab");
    stage.WaitSeconds(20);
    UIEvent::ShowUIEventWithParam({.UIName = "test_desk.prefab", .Param = "second"});
    EXPECT_TRUE(Desk()->Visible());
    stage.WaitSeconds(40);
    EXPECT_EQ(Desk(), desk) << "opening the window must cancel its destruction";
    EXPECT_EQ(events, (Events{"shown 'first'", "closing", "shown 'second'"}));
}

TEST_F(WindowTest, IsShownAgainIfOpenedWhileClosing) {
    Open("first");
    UIEvent::HideUIEvent("test_desk.prefab");
    stage.WaitSeconds(0.1f);
    UIEvent::ShowUIEventWithParam({.UIName = "test_desk.prefab", .Param = "second"});
    stage.WaitSeconds(1);
    EXPECT_TRUE(Desk()->Visible());
    EXPECT_FLOAT_EQ(PanelScale(), 1);
    EXPECT_EQ(events, (Events{"shown 'first'", "closing", "shown 'second'"}));
    stage.Tap(*DeskObject("Panel/bell"));
    EXPECT_EQ(events.back(), "closing") << "the bell must still close the window";
}

TEST_F(WindowTest, StaysOpenWheneverItIsOpenedWhileClosing) {
    for (int frames = 0; frames < 20; ++frames) {
        Open();
        UIEvent::HideUIEvent("test_desk.prefab");
        for (int i = 0; i < frames; ++i) stage.Frame();  // runs one frame of the game
        Open();
        stage.WaitSeconds(1);
        EXPECT_TRUE(Desk()->Visible()) << "opened " << frames << " frames after it was closed";
    }
}

TEST_F(WindowTest, WorksNormallyIfItsHideHandlersReopenIt) {
    for (bool byOnHide : {true, false}) {  // false: by HideAction, which is called after OnHide()
        events.clear();
        Open();
        if (byOnHide)
            DeskUILogic::reopensItself = true;
        else
            Desk()->LogicHandler()->HideAction = Bind([&] {
                Desk()->LogicHandler()->HideAction = {};
                UIEvent::ShowUIEvent("test_desk.prefab");
            });
        stage.Tap("test_desk", "Panel:bell");
        stage.WaitSeconds(40);  // The window must not be destroyed 30 s after it was closed.
        stage.Tap("test_desk", "Panel:bell");
        stage.WaitSeconds(1);
        EXPECT_FALSE(Desk()->Visible());
        EXPECT_EQ(events, (Events{"shown ''", "rung", "closing", "shown ''", "rung", "closing"}));
    }
}

TEST_F(WindowTest, LoadsAgainIfOpenedWhileBeingDestroyed) {
    // A window of the game. Unlike those of this test, it is loaded and unloaded by the resource module.
    const std::string name = "UI_Loading_Sync.prefab";
    UIEvent::ShowUIEvent(name);
    stage.WaitFor("UI_Loading_Sync");
    UIEvent::HideUIWithParamEvent({.UIName = name, .DestroyFrame = true, .DestoryFrameDelayTime = 0});
    UIEvent::ShowUIEvent(name);
    stage.WaitFor("UI_Loading_Sync");
    stage.WaitSeconds(1);
    EXPECT_TRUE(FrameMgr::Instance().GetFrame(name)->IsOpen());
}

TEST_F(WindowTest, CallsTheTutorialLastOnOpeningAndFirstOnClosing) {
    using namespace QuarinGame::GameEvents::UI_Guid_Event;
    OnOpenUI = Bind([](const Weak<Frame>&) { events.push_back("tutorial: open"); });
    OnCloseUI = Bind([](const Weak<Frame>&) { events.push_back("tutorial: close"); });
    for (auto* param : {"first", "second"}) {
        auto onShown = Bind([](const Weak<UILogicBase>&) { events.push_back("caller"); });
        UIEvent::ShowUIEventWithParam(
            {.UIName = "test_desk.prefab", .Param = param, .OnShowFinishCallback = onShown});
        stage.WaitSeconds(0.1f);
    }
    UIEvent::HideUIEvent("test_desk");  // has no effect without ".prefab"
    UIEvent::HideUIEvent("test_desk.prefab");
    EXPECT_EQ(events, (Events{"shown 'first'", "caller", "tutorial: open", "opened while open 'second'",
                              "caller", "tutorial: open", "tutorial: close", "closing"}));
    stage.WaitSeconds(1);
    events.clear();
    Open("close at once");  // The window closes itself in OnShow(), so the tutorial must not see it open.
    EXPECT_EQ(events, (Events{"shown 'close at once'", "tutorial: close", "closing"}));
}

TEST_F(WindowTest, IgnoresTapsWhileClosing) {
    Open();
    stage.WaitSeconds(0.3f);
    stage.Tap(*DeskObject("Panel/bell"));
    stage.Tap(*DeskObject("Panel/bell"));
    stage.Tap(*DeskObject("Panel/light"));
    EXPECT_FALSE(DeskObject("Panel/light")->Get<Toggle>()->IsOn());
    stage.WaitSeconds(1);
    EXPECT_EQ(events, (Events{"shown ''", "rung", "closing"}));
    Open();
    stage.WaitSeconds(0.3f);
    stage.Tap(*DeskObject("Panel/light"));
    EXPECT_TRUE(DeskObject("Panel/light")->Get<Toggle>()->IsOn());
}

TEST_F(WindowTest, ClosingCancelsPresses) {
    Open();
    stage.WaitSeconds(0.3f);
    stage.Press(*DeskObject("Panel/bell"));
    UIEvent::HideUIEvent("test_desk.prefab");
    stage.WaitSeconds(1);
    stage.Release();
    Open();
    stage.WaitSeconds(2);
    EXPECT_EQ(events, (Events{"shown ''", "closing", "shown ''"}));

    stage.Press(*DeskObject("Panel/bell"));
    UIEvent::HideUIEvent("test_desk.prefab");
    stage.WaitSeconds(0.1f);
    stage.Release();
    EXPECT_EQ(events.back(), "closing") << "a release while the window closes must not count as a tap";
}

TEST_F(WindowTest, HandlesAllRequestsThatArriveWhileLoading) {
    struct Case {
        std::vector<const char*> requests;  // parameters for opening; null closes the window
        Events expected;
    };
    for (auto& [requests, expected] : {
             Case{{"a", nullptr}, {}},
             Case{{"a", nullptr, "b"}, {"shown 'b'"}},
             Case{{"a", "b", "c"}, {"shown 'a'", "opened while open 'b'", "opened while open 'c'"}},
         }) {
        for (auto* param : requests)
            param ? UIEvent::ShowUIEventWithParam({.UIName = "test_desk.prefab", .Param = param})
                  : UIEvent::HideUIEvent("test_desk.prefab");
        stage.WaitSeconds(0.1f);
        EXPECT_EQ(events, expected);
        EXPECT_EQ(Desk()->Visible(), !expected.empty());
        UIEvent::HideUIEvent("test_desk.prefab");
        stage.WaitSeconds(32);
        EXPECT_FALSE(Desk());
        events.clear();
    }
}

TEST_F(WindowTest, BlursTheSceneWhileAnyWindowRequestsIt) {
    stage.CreateWindowPrefab("test_clock.prefab", /*order=*/61);
    std::string blurs;  // "+": blur on, "-": blur off, space: a window has been opened or closed
    UIEvent::BlurUIBackground = Bind([&](bool on) { blurs += on ? "+" : "-"; });
    auto open = [&](const char* name, bool isBlur) {
        UIEvent::ShowUIEventWithParam({.UIName = name, .IsBlur = isBlur});
        stage.WaitSeconds(0.1f);
        blurs += " ";
    };
    auto close = [&](const char* name) {
        UIEvent::HideUIEvent(name);
        stage.WaitSeconds(0.1f);
        blurs += " ";
    };
    open("test_desk.prefab", /*isBlur=*/true);
    open("test_clock.prefab", /*isBlur=*/true);
    close("test_desk.prefab");
    close("test_clock.prefab");
    open("test_desk.prefab", /*isBlur=*/true);
    open("test_desk.prefab", /*isBlur=*/false);  // The latest request for the window counts.
    EXPECT_EQ(blurs, "+   - + - ");
}

TEST_F(WindowTest, ClosesTheWindowWithTheSameSortingOrder) {
    Open();
    UIEvent::ShowUIEvent("test_door.prefab");
    stage.WaitSeconds(1);
    EXPECT_FALSE(Desk()->Visible());
    EXPECT_EQ(FrameMgr::Instance().VisibleFrames(), std::vector<std::string>{"test_door.prefab"});
}

TEST_F(WindowTest, ItsCloseButtonClosesItWithASound) {
    Open();
    stage.WaitSeconds(0.3f);
    stage.Tap(*DeskObject("close"));
    EXPECT_TRUE(Desk()->IsClosing());
    EXPECT_EQ(stage.lastSound, "Button_Click_Common");
}

TEST_F(WindowTest, CanBeDestroyedAtOnceUnlessItHasTweensForHiding) {
    for (std::string name : {"test_desk.prefab", "test_door.prefab"}) {
        UIEvent::ShowUIEvent(name);
        stage.WaitSeconds(0.1f);
        UIEvent::HideUIWithParamEvent({.UIName = name, .DestroyFrame = true, .DestoryFrameDelayTime = 0});
        bool hasTweens = name == "test_desk.prefab";
        EXPECT_EQ(bool(FrameMgr::Instance().GetFrame(name)), hasTweens) << name;
    }
    stage.WaitSeconds(1);
    EXPECT_TRUE(Desk() && !Desk()->Visible()) << "must have played its tweens, and stay in memory";
    EXPECT_EQ(stage.assetsInUse, 1);
}

// The result of a jigsaw destroys the board, which can have opened later.
TEST_F(WindowTest, AllWindowsCloseEvenIfOneDestroysAnother) {
    stage.CreateWindowPrefab("test_clock.prefab", /*order=*/61);
    stage.CreateWindowPrefab("test_throwing.prefab", /*order=*/60);
    for (auto name : {"test_desk.prefab", "test_clock.prefab", "test_throwing.prefab"}) {
        UIEvent::ShowUIEvent(name);
        stage.WaitSeconds(0.1f);
    }
    Desk()->LogicHandler()->HideAction = Bind([] {
        UIEvent::HideUIWithParamEvent(
            {.UIName = "test_clock.prefab", .DestroyFrame = true, .DestoryFrameDelayTime = 0});
    });
    FrameMgr::Instance().HideAllFrames();
    stage.WaitSeconds(1);
    EXPECT_EQ(FrameMgr::Instance().VisibleFrames(), std::vector<std::string>());
}

TEST_F(WindowTest, WithoutAutoDestroyItIsNeverDestroyed) {
    for (float seconds : {0.0f, 1.0f}) {  // After 0 seconds, the window is still loading.
        UIEvent::ShowUIEvent("test_door.prefab");
        stage.WaitSeconds(seconds);
        UIEvent::HideUIEvent("test_door.prefab");
        stage.WaitSeconds(32);
        EXPECT_TRUE(FrameMgr::Instance().GetFrame("test_door.prefab")) << seconds;
    }
}

TEST_F(WindowTest, WindowsWithoutLogicClassLeakNothing) {
    stage.CreateWindowPrefab("test_without_logic.prefab", /*order=*/1);
    for (int i = 0; i < 2; ++i) {
        ExpectErrorLine("can't find target uiloginc:test_without_logic.prefab");
        ExpectErrorLine("no logic :test_without_logic.prefab");
        UIEvent::ShowUIEvent("test_without_logic.prefab");
        stage.WaitSeconds(0.1f);
        EXPECT_FALSE(FrameMgr::Instance().GetFrame("test_without_logic.prefab"));
    }
    EXPECT_EQ(stage.assetsInUse, 0);
}

TEST_F(WindowTest, ABrokenAssetEndsTheSessionUnlessTheWindowWasClosed) {
    std::vector<std::string> brokenAssets;  // names in the event OnAssetBroken, which ends the session
    BridgeEvent::OnAssetBroken = Bind([&](const std::string& name) { brokenAssets.push_back(name); });
    stage.AddAsset("test_damaged.prefab", {});  // null, as if it couldn't be loaded
    for (bool staysOpen : {true, false}) {
        ExpectErrorLine("test_damaged.prefab: the window's asset is missing or damaged");
        UIEvent::ShowUIEvent("test_damaged.prefab");
        if (!staysOpen) UIEvent::HideUIEvent("test_damaged.prefab");
        stage.WaitSeconds(0.1f);
    }
    EXPECT_EQ(brokenAssets, std::vector<std::string>{"test_damaged.prefab"});
}

TEST_F(WindowTest, UpdatesOtherWindowsEvenIfOneThrows) {
    stage.CreateWindowPrefab("test_throwing.prefab", /*order=*/60);
    stage.CreateWindowPrefab("test_clock.prefab", /*order=*/61);
    for (auto name : {"test_throwing.prefab", "test_clock.prefab"}) UIEvent::ShowUIEvent(name);
    stage.WaitSeconds(0.03f);
    events.clear();
    updateThrows = true;
    for (int i = 0; i < 3; ++i) {
        ExpectErrorLine("test_throwing.prefab: update failed");
        stage.Frame();
    }
    updateThrows = false;
    EXPECT_EQ(events, (Events{"update", "late update", "update", "late update", "update", "late update"}));
}

TEST_F(WindowTest, CoroutinesRunUntilTheyReturnFalse) {
    int steps = 0;
    FrameMgr::Instance().StartCoroutine([&] { return ++steps < 5; });
    stage.WaitSeconds(1);
    EXPECT_EQ(steps, 5);
}

TEST_F(WindowTest, OpeningAThousandTimesLeaksNothing) {
    int countAfter10 = 0;  // number of existing objects after opening the window ten times
    for (int i = 0; i < 1000; ++i) {
        UIEvent::ShowUIEvent("test_desk.prefab");
        stage.WaitSeconds(0.1f);
        UIEvent::HideUIEvent("test_desk.prefab");
        stage.WaitSeconds(0.1f);
        // Every third time, wait until the window has been destroyed. A single long frame is enough.
        if (i % 3 == 0) {
            stage.Frame(/*seconds=*/31);
            stage.WaitSeconds(0.1f);
        }
        if (i == 9) countAfter10 = Platform::Object::objectCount;
    }
    EXPECT_EQ(Platform::Object::objectCount, countAfter10);
}

}  // namespace
