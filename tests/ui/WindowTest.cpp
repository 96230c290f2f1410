#include <gtest/gtest.h>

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

using Story = std::vector<std::string>;
Story story;  // events of the windows, in order

class DeskUILogic : public UILogicBase {
public:
    static inline bool staysOpen = false;
    ~DeskUILogic() override { story.push_back("gone"); }

protected:
    void OnInit() override {
        SetCloseBtnID("close");
        m_bell->AddClickCallBack(Bind<&DeskUILogic::Ring>(this));
    }
    void OnShow(const Value& param) override {
        story.push_back("shown " + param.Text());
        if (param.Text() == "nobody's") CloseFrame();
    }
    void OnOpenedAgain(const Value& param) override { story.push_back("asked for " + param.Text()); }
    void OnHide() override {
        story.push_back("hidden");
        if (std::exchange(staysOpen, false)) UIEvent::ShowUIEvent("own_desk.prefab");
    }
    void Ring() {
        story.push_back("rung");
        CloseFrame();
    }

    Weak<GameButton> m_bell = Make<GameButton>("Panel:bell");
};
REGISTER_WINDOW(DeskUILogic, "own_desk.prefab")

class DoorUILogic final : public UILogicBase {
public:
    DoorUILogic() { AutoDestroy = false; }
};
REGISTER_WINDOW(DoorUILogic, "own_door.prefab")

bool springBroken = false;
class BrokenClockUILogic final : public UILogicBase {
protected:
    void OnInit() override { NeedUpdateByFrame = true; }
    void Update() override {
        if (springBroken) throw std::runtime_error("no spring");
    }
};
REGISTER_WINDOW(BrokenClockUILogic, "own_broken.prefab")

class ClockUILogic final : public UILogicBase {
protected:
    void OnInit() override { NeedUpdateByFrame = NeedLateUpdateByFrame = true; }
    void Update() override { story.push_back("tick"); }
    void LateUpdate() override { story.push_back("tock"); }
};
REGISTER_WINDOW(ClockUILogic, "own_clock.prefab")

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
        auto desk = stage.Window("own_desk.prefab", 50);
        auto panel = Put<Image>(*desk, "Panel", {0, 0, 400, 300});
        Put<Image, Button>(*panel, "bell");
        Put<Image, Toggle>(*panel, "light", {0, 100, 40, 40});
        Put<Image, Button>(*desk, "close", {250, 200, 40, 40});
        AddTween(panel, UITweener::Style::OnShow, 0.5f, 1, 0.2f);
        AddTween(panel, UITweener::Style::OnHide, 1, 0.5f, 0.2f);
        stage.Window("own_door.prefab", 50);
    }
    void Open(const char* param = "") {
        UIEvent::ShowUIEventWithParam({.UIName = "own_desk", .Param = param});
        stage.Frame();
        stage.Frame();
    }
    Weak<Frame> Desk() { return FrameMgr::Instance().GetFrame("own_desk.prefab"); }
    Weak<SceneObject> Part(const char* path) { return Desk()->Root()->Find(path); }
    float PanelScale() { return Part("Panel")->GetTransform()->LocalScale().x; }

    Stage stage;
};

TEST_F(WindowTest, PlaysItsTweensAndIsDestroyedLater) {
    Open("hello");
    EXPECT_LT(PanelScale(), 0.8f);
    stage.Run(0.3f);
    EXPECT_FLOAT_EQ(PanelScale(), 1);

    UIEvent::HideUIEvent("own_desk.prefab");
    stage.Run(0.1f);
    EXPECT_TRUE(Desk()->Visible());
    EXPECT_LT(PanelScale(), 0.9f);
    stage.Run(0.2f);
    EXPECT_FALSE(Desk()->Visible());

    stage.Run(29);
    EXPECT_TRUE(Desk());
    stage.Run(2);
    EXPECT_FALSE(Desk());
    EXPECT_EQ(story, (Story{"shown hello", "hidden", "gone"}));
    EXPECT_EQ(stage.uses, 0);
}

TEST_F(WindowTest, KeepsItsStateWhenOpenedAgain) {
    Open("first");
    auto before = Desk();
    UIEvent::HideUIEvent("own_desk.prefab");
    stage.Run(20);
    UIEvent::ShowUIEventWithParam({.UIName = "own_desk.prefab", .Param = "second"});
    EXPECT_TRUE(Desk()->Visible());
    stage.Run(40);
    EXPECT_EQ(Desk(), before);
    EXPECT_EQ(story, (Story{"shown first", "hidden", "shown second"}));
}

TEST_F(WindowTest, StartsAgainIfOpenedWhileClosing) {
    Open("first");
    UIEvent::HideUIEvent("own_desk.prefab");
    stage.Run(0.1f);
    UIEvent::ShowUIEventWithParam({.UIName = "own_desk.prefab", .Param = "second"});
    stage.Run(1);
    EXPECT_TRUE(Desk()->Visible());
    EXPECT_FLOAT_EQ(PanelScale(), 1);
    EXPECT_EQ(story, (Story{"shown first", "hidden", "shown second"}));
    stage.Tap(*Part("Panel/bell"));
    EXPECT_EQ(story.back(), "hidden");
}

TEST_F(WindowTest, StaysOpenIfOpenedInAnyFrameWhileClosing) {
    for (int frames = 0; frames < 20; ++frames) {
        Open();
        UIEvent::HideUIEvent("own_desk.prefab");
        for (int i = 0; i < frames; ++i) stage.Frame();
        Open();
        stage.Run(1);
        EXPECT_TRUE(Desk()->Visible()) << frames;
    }
}

TEST_F(WindowTest, ReactsToTapsIfOpenedByItsHideAction) {
    for (bool byItself : {true, false}) {
        story.clear();
        Open();
        if (byItself)
            DeskUILogic::staysOpen = true;
        else
            Desk()->LogicHandler()->HideAction = Bind(nullptr, [&] {
                Desk()->LogicHandler()->HideAction = {};
                UIEvent::ShowUIEvent("own_desk.prefab");
            });
        stage.Tap("own_desk", "bell");
        stage.Run(40);
        stage.Tap("own_desk", "bell");
        stage.Run(1);
        EXPECT_FALSE(Desk()->Visible());
        EXPECT_EQ(story, (Story{"shown ", "rung", "hidden", "shown ", "rung", "hidden"}));
    }
}

TEST_F(WindowTest, LoadsAgainIfOpenedWhileBeingDestroyed) {
    const std::string name = "UI_Loading_Sync.prefab";
    UIEvent::ShowUIEvent(name);
    stage.WaitFor("UI_Loading_Sync");
    UIEvent::HideUIWithParamEvent({.UIName = name, .DestroyFrame = true, .DestoryFrameDelayTime = 0});
    UIEvent::ShowUIEvent(name);
    stage.WaitFor("UI_Loading_Sync");
    stage.Run(1);
    EXPECT_TRUE(FrameMgr::Instance().GetFrame(name)->IsOpen());
}

TEST_F(WindowTest, NotifiesTheCallerAndTheTutorial) {
    using namespace QuarinGame::GameEvents::UI_Guid_Event;
    OnOpenUI = Bind(nullptr, [](const Weak<Frame>&) { story.push_back("guide: open"); });
    OnCloseUI = Bind(nullptr, [](const Weak<Frame>&) { story.push_back("guide: close"); });
    for (auto* param : {"first", "second"}) {
        auto there = Bind(nullptr, [](const Weak<UILogicBase>&) { story.push_back("there"); });
        UIEvent::ShowUIEventWithParam({.UIName = "own_desk", .Param = param, .OnShowFinishCallback = there});
        stage.Run(0.1f);
    }
    UIEvent::HideUIEvent("own_desk");  // ignored: not the full name
    UIEvent::HideUIEvent("own_desk.prefab");
    EXPECT_EQ(story, (Story{"shown first", "there", "guide: open", "asked for second", "there", "guide: open",
                            "guide: close", "hidden"}));
    stage.Run(1);
    story.clear();
    Open("nobody's");
    EXPECT_EQ(story, (Story{"shown nobody's", "guide: close", "hidden"})) << "it closes itself at once";
}

TEST_F(WindowTest, IgnoresTapsWhileClosing) {
    Open();
    stage.Run(0.3f);
    stage.Tap(*Part("Panel/bell"));
    stage.Tap(*Part("Panel/bell"));
    stage.Tap(*Part("Panel/light"));
    EXPECT_FALSE(Part("Panel/light")->Get<Toggle>()->IsOn());
    stage.Run(1);
    EXPECT_EQ(story, (Story{"shown ", "rung", "hidden"}));
    Open();
    stage.Run(0.3f);
    stage.Tap(*Part("Panel/light"));
    EXPECT_TRUE(Part("Panel/light")->Get<Toggle>()->IsOn());
}

TEST_F(WindowTest, ClosingEndsPresses) {
    Open();
    stage.Run(0.3f);
    stage.Press(*Part("Panel/bell"));
    UIEvent::HideUIEvent("own_desk.prefab");
    stage.Run(1);
    stage.Release();
    Open();
    stage.Run(2);
    EXPECT_EQ(story, (Story{"shown ", "hidden", "shown "}));

    stage.Press(*Part("Panel/bell"));
    UIEvent::HideUIEvent("own_desk.prefab");
    stage.Run(0.1f);
    stage.Release();
    EXPECT_EQ(story.back(), "hidden") << "it was released on the way out";
}

TEST_F(WindowTest, TheLastRequestCountsWhileLoading) {
    struct Case {
        std::vector<const char*> words;  // parameters for opening; null closes the window
        Story happens;
    };
    for (auto& [words, happens] : {
             Case{{"a", nullptr}, {}},
             Case{{"a", nullptr, "b"}, {"shown b"}},
             Case{{"a", "b", "c"}, {"shown a", "asked for b", "asked for c"}},
         }) {
        for (auto* word : words)
            word ? UIEvent::ShowUIEventWithParam({.UIName = "own_desk.prefab", .Param = word})
                 : UIEvent::HideUIEvent("own_desk.prefab");
        stage.Run(0.1f);
        EXPECT_EQ(story, happens);
        EXPECT_EQ(Desk()->Visible(), !happens.empty());
        UIEvent::HideUIEvent("own_desk.prefab");
        stage.Run(32);
        EXPECT_FALSE(Desk());
        story.clear();
    }
}

TEST_F(WindowTest, BlursTheSceneWhileAnyWindowRequestsIt) {
    stage.Window("own_clock.prefab", 61);
    std::string blurs;
    UIEvent::BlurUIBackground = Bind(nullptr, [&](bool on) { blurs += on ? "+" : "-"; });
    auto open = [&](const char* name, bool blur) {
        UIEvent::ShowUIEventWithParam({.UIName = name, .IsBlur = blur});
        stage.Run(0.1f);
        blurs += " ";
    };
    auto close = [&](const char* name) {
        UIEvent::HideUIEvent(name);
        stage.Run(0.1f);
        blurs += " ";
    };
    open("own_desk.prefab", true);
    open("own_clock.prefab", true);
    close("own_desk.prefab");
    close("own_clock.prefab");
    open("own_desk.prefab", true);  // while it is closing
    open("own_desk.prefab", false);
    EXPECT_EQ(blurs, "+   - + - ");
}

TEST_F(WindowTest, ClosesTheWindowWithTheSameSortingOrder) {
    Open();
    UIEvent::ShowUIEvent("own_door.prefab");
    stage.Run(1);
    EXPECT_FALSE(Desk()->Visible());
    EXPECT_EQ(FrameMgr::Instance().VisibleFrames(), Story{"own_door.prefab"});
}

TEST_F(WindowTest, ClosesByItsButtonWithASound) {
    Open();
    stage.Run(0.3f);
    stage.Tap(*Part("close"));
    EXPECT_TRUE(Desk()->IsClosing());
    EXPECT_EQ(stage.lastSound, "Button_Click_Common");
}

TEST_F(WindowTest, CanBeDestroyedAtOnce) {
    Open();
    UIEvent::HideUIWithParamEvent(
        {.UIName = "own_desk.prefab", .DestroyFrame = true, .DestoryFrameDelayTime = 0});
    EXPECT_FALSE(Desk());
    EXPECT_EQ(stage.uses, 0);
}

TEST_F(WindowTest, WithoutAutoDestroyItStaysEvenIfClosedWhileLoading) {
    for (float seconds : {0.0f, 1.0f}) {  // closes while loading the first time
        UIEvent::ShowUIEvent("own_door.prefab");
        stage.Run(seconds);
        UIEvent::HideUIEvent("own_door.prefab");
        stage.Run(32);
        EXPECT_TRUE(FrameMgr::Instance().GetFrame("own_door.prefab")) << seconds;
    }
}

TEST_F(WindowTest, FailingToOpenLeaksNothing) {
    stage.Window("own_nobodys.prefab", 1);
    for (int i = 0; i < 2; ++i) {
        ExpectErrorLine("no logic :own_nobodys.prefab");
        UIEvent::ShowUIEvent("own_nobodys");
        stage.Run(0.1f);
        EXPECT_FALSE(FrameMgr::Instance().GetFrame("own_nobodys.prefab"));
    }
    EXPECT_EQ(stage.uses, 0);
}

TEST_F(WindowTest, ReportsDamagedWindows) {
    std::vector<std::string> told;
    BridgeEvent::OnAssetBroken = Bind(nullptr, [&](const std::string& name) { told.push_back(name); });
    stage.Serve("own_torn.prefab", {});
    for (bool isStillWanted : {true, false}) {
        ExpectErrorLine("own_torn.prefab: no such window");
        UIEvent::ShowUIEvent("own_torn");
        if (!isStillWanted) UIEvent::HideUIEvent("own_torn.prefab");
        stage.Run(0.1f);
    }
    EXPECT_EQ(told, std::vector<std::string>{"own_torn.prefab"});
}

TEST_F(WindowTest, UpdatesOtherWindowsEvenIfOneThrows) {
    stage.Window("own_broken.prefab", 60);
    stage.Window("own_clock.prefab", 61);
    for (auto name : {"own_broken", "own_clock"}) UIEvent::ShowUIEventWithParam({.UIName = name});
    stage.Frame();
    stage.Frame();
    story.clear();
    springBroken = true;
    for (int i = 0; i < 3; ++i) {
        ExpectErrorLine("own_broken.prefab: no spring");
        stage.Frame();
    }
    springBroken = false;
    EXPECT_EQ(story, (Story{"tick", "tock", "tick", "tock", "tick", "tock"}));
}

TEST_F(WindowTest, RoutinesRunUntilTheyReturnFalse) {
    int steps = 0;
    FrameMgr::Instance().StartCoroutine([&] { return ++steps < 5; });
    stage.Run(1);
    EXPECT_EQ(steps, 5);
}

TEST_F(WindowTest, OpeningAThousandTimesLeaksNothing) {
    int after10 = 0;
    for (int i = 0; i < 1000; ++i) {
        UIEvent::ShowUIEvent("own_desk.prefab");
        stage.Run(0.1f);
        // Some windows are opened again, others are created anew.
        UIEvent::HideUIWithParamEvent({.UIName = "own_desk.prefab", .DestroyFrame = i % 3 == 0});
        stage.Run(0.1f);
        if (i % 3 == 0) stage.Frame(31), stage.Run(0.1f);
        if (i == 9) after10 = Platform::Object::objectCount;
    }
    EXPECT_EQ(Platform::Object::objectCount, after10);
}

}  // namespace
