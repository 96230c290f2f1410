#include <gtest/gtest.h>

#include <cmath>

#include "events/SystemEvents.h"
#include "platform/Log.h"
#include "support/Stage.h"
#include "ui/toolkit/ButtonEffects.h"
#include "ui/toolkit/EventTriggerListener.h"

using namespace Platform;
using namespace KXGUI;

namespace {

constexpr Vec2 centre{568, 320};  // of the screen, where the button is

// An EventTriggerListener calls handlers when its object, here a button, is pressed. The test records these
// calls as a string of names. "at" stands for onClickPosition, which gets the position of each press.
class PressTest : public testing::Test {
protected:
    PressTest() {
        auto root = Scenes::FindObject("UIRoot");
        root->Add<Raycaster>();
        AddObject<Image>(*root, "floor", {0, 0, 1000, 600});  // catches the taps beside the button
        button = AddObject<Image, UIButtonScale>(*root, "button");
        listener = EventTriggerListener::Get(button);
        listener->onDown = Record("down");
        listener->onUp = Record("up");
        listener->onClick = Record("click");
        listener->OnLongPress = Record("long");
        listener->OnLongPressEnd = Record("longEnd");
        listener->onClickPosition = Bind([this](Weak<SceneObject>, const Vec2& position) {
            calls += Near(position, centre) ? "at " : "elsewhere ";
        });
        stage.Frame();
    }
    BoundClosure<std::function<void()>> Record(const std::string& name) {
        return Bind(std::function<void()>([this, name] { calls += name + " "; }));
    }
    std::string TakeCalls() { return std::exchange(calls, {}); }  // returns the calls since the last time

    Stage stage;  // simulates fingers, the mouse and time
    Weak<SceneObject> button;
    Weak<EventTriggerListener> listener;
    std::string calls;
};

TEST_F(PressTest, ReportsEachKindOfPress) {
    // onLongClick is called on short clicks, too. After a hold of 0.5 s, it is called every 0.2 s.
    listener->onLongClick = Record("longClick");
    struct Case {
        const char* name;
        float seconds;     // from the press to the release
        bool isCancelled;  // by CancelLongCllick()
        const char* expected;
    };
    for (auto& [name, seconds, isCancelled, expected] : {
             Case{"tap", 0.3f, false, "down at up click longClick "},
             {"hold", 0.6f, false, "down at long up longEnd "},
             {"long hold", 1.2f, false, "down at long longClick longClick longClick up longEnd "},
             {"cancelled", 1.2f, true, "down at up "},
         }) {
        stage.Press(*button);
        if (isCancelled) listener->CancelLongCllick();
        stage.WaitSeconds(seconds);
        stage.Release();
        EXPECT_EQ(TakeCalls(), expected) << name;
    }
}

constexpr float longFrame = 2;  // in seconds; on a slow computer

TEST_F(PressTest, AQuickClickDuringALongFrameIsStillAClick) {
    PointerInput::Down(/*finger=*/0, centre);
    stage.Frame();
    PointerInput::Up(/*finger=*/0, centre);
    stage.Frame(longFrame);
    EXPECT_EQ(TakeCalls(), "down at up click ");
}

// The tap was made before the player could see what the button shows now.
TEST_F(PressTest, AReusedButtonIgnoresATapDuringALongFrame) {
    EventTriggerListener::ResetForReuse(*button, /*ignoreTapsFor=*/0.7);
    PointerInput::Down(/*finger=*/0, centre);
    PointerInput::Up(/*finger=*/0, centre);
    stage.Frame(longFrame);
    EXPECT_EQ(TakeCalls(), "");
    stage.Tap(*button);
    EXPECT_EQ(TakeCalls(), "down at up click ") << "a later tap must work";
}

// This button handles no drags.
TEST_F(PressTest, SlidingOffTheButtonCancelsTheClick) {
    listener->onUpAndState =
        Bind([this](Weak<SceneObject>, bool isInside) { calls += isInside ? "inside " : "outside "; });
    struct Case {
        const char* name;
        float fingerMovement, buttonMovement;  // to the right, during the press
        const char* expected;
    };
    for (auto& [name, fingerMovement, buttonMovement, expected] : {
             Case{"the finger slides off", 200, 0, "down at up outside "},
             {"the finger moves within the button", 40, 0, "down at up inside click "},
             {"the button moves away from the finger", 8, 200, "down at up outside click "},
         }) {
        stage.Press(*button);
        button->GetRect()->SetAnchoredPosition({buttonMovement, 0});
        stage.Frame();
        stage.Move(centre + Vec2(fingerMovement, 0));
        stage.Release();
        EXPECT_EQ(TakeCalls(), expected) << name;
        button->GetRect()->SetAnchoredPosition({0, 0});
        stage.Frame();
    }
}

TEST_F(PressTest, DragsAreNoClicks) {
    std::string drags;
    auto drag = DragEventTriggerListener::Get(button);
    drag->onDragStart = Bind([&] { drags += "start "; });
    drag->onDrag =
        Bind([&](Weak<SceneObject>, const Vec2& delta, const Vec2&) { drags += ToText(delta.x) + " "; });
    drag->onDragEnd = Bind([&] { drags += "end"; });
    stage.Press(*button);
    stage.Move(centre + Vec2(30, 0));
    stage.Move(centre + Vec2(25, 0));
    stage.Release();
    EXPECT_EQ(TakeCalls(), "down at up ");
    EXPECT_EQ(drags, "start 30 -5 end");
}

TEST_F(PressTest, ASecondFingerCausesNoSecondClick) {
    struct Case {
        float seconds;      // between the presses
        Vec2 secondFinger;  // on the floor or on the button
        const char* expected;
    };
    for (auto& [seconds, secondFinger, expected] :
         {Case{0, {100, 100}, "down at up click "},
          {0, centre, "down at down at up click up "},
          {0.6f, centre, "down at long longEnd down at up click up "}}) {
        stage.Press(*button, /*finger=*/0);
        stage.WaitSeconds(seconds);
        stage.Press(secondFinger, /*finger=*/1);
        stage.Release(1);
        stage.Release(0);
        EXPECT_EQ(TakeCalls(), expected);
    }
}

TEST_F(PressTest, IgnoresTapsUntilShortlyAfterTheResponse) {
    using namespace EngineCore::EngineCoreEvents;
    // If a handler of the button sends a request to the server, the button ignores taps until 0.5 s after the
    // response. An UnattributedRequests object prevents that for requests that are sent while it exists.
    constexpr int64_t requestOfClick = 7, requestOfOtherCode = 6, unattributedRequest = 5;
    listener->onClick = Bind([this] {
        calls += "request ";
        SystemEvents::OnRequestSent(requestOfClick);
    });
    listener->onDown = Bind([this] {
        calls += "down ";
        UnattributedRequests scope;
        SystemEvents::OnRequestSent(unattributedRequest);
    });
    SystemEvents::OnRequestSent(requestOfOtherCode);  // outside the handlers: must not affect the button
    stage.Tap(*button);
    EXPECT_EQ(TakeCalls(), "down at up request ");
    SystemEvents::OnRequestEnded(requestOfOtherCode);
    stage.WaitSeconds(20);
    stage.Tap(*button);
    listener->OnClick();  // simulates a click, for the tutorial
    EXPECT_EQ(TakeCalls(), "") << "must ignore taps until the response, however late it comes";
    SystemEvents::OnRequestEnded(requestOfClick);
    stage.WaitSeconds(0.4f);
    stage.Tap(*button);
    EXPECT_EQ(TakeCalls(), "") << "must ignore taps until 0.5 s after the response";
    stage.WaitSeconds(0.1f);
    stage.Tap(*button);
    EXPECT_EQ(TakeCalls(), "down at up request ");
    // After ResetForReuse(), the button no longer waits for the response to its last request. It only ignores
    // the second tap of a double tap, which comes within 0.5 s.
    EventTriggerListener::ResetForReuse(*button);
    stage.WaitSeconds(0.5f);
    stage.Tap(*button);
    EXPECT_EQ(TakeCalls(), "down at up request ") << "a reused button must not wait for the response";
}

TEST_F(PressTest, DeactivatingTheButtonCancelsAPress) {
    listener->onLongClick = Record("longClick");
    stage.Press(*button);
    button->SetActive(false);
    stage.WaitSeconds(0.1f);
    button->SetActive(true);
    stage.WaitSeconds(2);
    EXPECT_EQ(TakeCalls(), "down at ");
}

TEST_F(PressTest, ReportsEnterAndExitWhenObjectsChangeBelowTheMouse) {
    listener->onEnter = Record("enter");
    listener->onExit = Record("exit");
    button->SetActive(false);
    stage.Frame();
    stage.Move(centre);
    // Each change is drawn in one frame and affects the mouse in the next one.
    button->SetActive(true);
    stage.Frame();
    stage.Frame();
    AddObject<Image>(*Scenes::FindObject("UIRoot"), "cover");
    stage.Frame();
    stage.Frame();
    EXPECT_EQ(TakeCalls(), "enter exit ");
}

TEST_F(PressTest, MirroredButtonsGrowAndStayMirrored) {
    auto arrow = AddObject<Image, UIButtonScale>(*Scenes::FindObject("UIRoot"), "arrow", {200, 0, 60, 60});
    arrow->GetTransform()->SetLocalScale({-0.8f, 0.8f, 1});
    EventTriggerListener::Get(arrow);  // adds a listener: without one, the button can't be pressed
    stage.Frame();
    stage.Press(*arrow);
    stage.Release();
    stage.WaitSeconds(0.04f);
    EXPECT_LT(arrow->GetTransform()->LocalScale().x, -0.8f)
        << "must grow after the release; the scale of a mirrored button is negative";
    stage.WaitSeconds(1);
    EXPECT_TRUE(Near(arrow->GetTransform()->LocalScale(), Vec3(-0.8f, 0.8f, 1)));
}

TEST_F(PressTest, ButtonsMoveAndRotateWhileHoveredOrPressed) {
    auto label = AddObject(*button, "label", {10, 20, 50, 20});
    auto offset = button->Add<UIButtonOffset>();
    offset->tweenTarget = label;
    offset->hover = Vec3(0, 4, 0);
    auto rotation = button->Add<UIButtonRotation>();
    rotation->pressed = Vec3(0, 0, -10);
    stage.Frame();
    // Compares the position of the label and the angle of the button, after their tweens have ended.
    auto expect = [&](const char* state, Vec2 position, float angle) {
        stage.WaitSeconds(0.3f);
        EXPECT_TRUE(Near(label->GetRect()->AnchoredPosition(), position)) << state;
        EXPECT_NEAR(std::remainder(button->GetTransform()->LocalEuler().z, 360), angle, 0.01) << state;
    };
    stage.Move(centre);
    expect("hovered", {10, 24}, 0);
    stage.Press(*button);
    stage.WaitSeconds(0.1f);
    EXPECT_LT(std::abs(std::remainder(button->GetTransform()->LocalEuler().z, 360)), 10)
        << "must rotate from 0 to -10 degrees, not through 350";
    expect("pressed", {12, 18}, -10);  // UIButtonOffset moves by (2, -2) by default.
    stage.Release();
    expect("released", {10, 20}, 0);  // A release ends the hover effect, too.
    stage.Press(*button);
    button->SetActive(false);
    expect("inactive", {10, 20}, 0);
}

TEST_F(PressTest, ButtonsGrowBrieflyWhenReleased) {
    auto scale = [&] { return button->GetTransform()->LocalScale().x; };
    stage.Press(*button);
    EXPECT_EQ(scale(), 1);
    stage.Release();
    float largest = 1;
    for (int i = 0; i < 10; ++i) {
        stage.Frame();
        largest = std::max(largest, scale());
    }
    EXPECT_NEAR(largest, 1.1f, 0.01f);
    EXPECT_EQ(scale(), 1);
}

}  // namespace
