#include "platform/pointer/Gestures.h"

#include <gtest/gtest.h>

#include "platform/Log.h"
#include "platform/pointer/PointerScene.h"
#include "platform/render/BoxCollider.h"

using namespace Platform;

namespace {

// Records each gesture in `events` as a name and a number, such as "tap105 ". For "tap", "up" and "start" the
// number is the x position relative to the screen's centre, for all others a distance in pixels.
// Press(x, y, finger), Move() and Release() run a frame each. PointerInput queues input for the next frame.
class GesturesTest : public testing::Test, protected PointerScene {
protected:
    GesturesTest() {
        AddWidget<Image>("window", {-400, 0, 200, 600});  // covers x from -500 to -300
        recogniser = SceneObject::Create("InputDispatcher")->Add<GestureRecogniser>();
        auto record = [this](const char* name, GestureRecogniser::GestureCallback& callback, auto numberOf) {
            callback = Bind([this, name, numberOf](const Gesture& gesture) {
                events += name + ToText(numberOf(gesture)) + " ";
                lastGesture = gesture;
                if (onGesture) onGesture();
            });
        };
        auto xFromCentre = [](const Gesture& gesture) { return gesture.position.x - screenCentre.x; };
        record("tap", recogniser->onSimpleTap, xFromCentre);
        record("up", recogniser->onTouchUp, xFromCentre);
        record("start", recogniser->onSwipeStart, xFromCentre);
        record("swipe", recogniser->onSwipe, [](auto& gesture) { return gesture.deltaPosition.x; });
        record("end", recogniser->onSwipeEnd, [](auto& gesture) { return gesture.swipeVector.x; });
        record("in", recogniser->onPinchIn, [](auto& gesture) { return gesture.deltaPinch; });
        record("out", recogniser->onPinchOut, [](auto& gesture) { return gesture.deltaPinch; });
        Frame();
    }
    std::string TakeEvents() { return std::exchange(events, ""); }

    Weak<GestureRecogniser> recogniser;
    std::string events;
    Gesture lastGesture;
    std::function<void()> onGesture;  // called after each recorded gesture
};

TEST_F(GesturesTest, ATapMayBeLongAndMoveALittle) {
    Press(100, 0);
    Move(110, 0);  // 10 pixels: not far enough for a swipe
    Frame(/*seconds=*/5);
    Release(105, 0);
    EXPECT_EQ(TakeEvents(), "tap105 up105 ");
}

TEST_F(GesturesTest, OnlyTheFirstFingerReportsATouchDown) {
    std::vector<float> downs;
    recogniser->onTouchDown =
        Bind([&](const Gesture& gesture) { downs.push_back(gesture.position.x - screenCentre.x); });
    Press(-300, 0);  // on the window
    Release(-300, 0);
    Press(100, 0, 0);
    Press(200, 0, 1);
    EXPECT_EQ(downs, std::vector{100.0f});
}

TEST_F(GesturesTest, ATouchInterruptedByAPauseIsNoTap) {
    Press(100, 0);
    FrameLoop::Pause(/*paused=*/true);
    FrameLoop::Pause(/*paused=*/false);
    Frame();
    Release(100, 0);
    EXPECT_EQ(TakeEvents(), "up100 ");
}

TEST_F(GesturesTest, ASwipeReportsEachMovement) {
    Press(100, 0);
    Move(108, 0);
    EXPECT_EQ(TakeEvents(), "");
    Move(120, 0);
    EXPECT_EQ(TakeEvents(), "start100 swipe20 ");
    PointerInput::Move(0, At(125, 0));  // reported together with the next movement
    Move(130, 0);
    EXPECT_EQ(TakeEvents(), "swipe10 ");
    EXPECT_EQ(lastGesture.swipeVector, Vec2(30, 0));
    Frame();
    EXPECT_EQ(TakeEvents(), "") << "a resting finger must report nothing";
    Release(133, 0);
    EXPECT_EQ(TakeEvents(), "swipe3 end33 up133 ");
}

TEST_F(GesturesTest, TwoFingersPinch) {
    Press(100, 0, 0);
    Press(200, 0, 1);
    Move(150, 0, 0);
    EXPECT_EQ(TakeEvents(), "in50 ");
    Move(260, 0, 1);
    EXPECT_EQ(TakeEvents(), "out60 ");
    Press(0, 200, 2);
    Release(150, 0, 0);  // fingers 1 and 2 are farther apart than 0 and 1 were, but haven't moved: no pinch
    Release(260, 0, 1);
    EXPECT_EQ(TakeEvents(), "");
    Move(100, 200, 2);
    Release(100, 200, 2);
    EXPECT_EQ(TakeEvents(), "up100 ") << "the last finger must neither tap nor swipe";
}

TEST_F(GesturesTest, ASecondFingerEndsTheSwipe) {
    Press(100, 0, 0);
    Move(150, 0, 0);
    TakeEvents();
    Press(200, 0, 1);
    EXPECT_EQ(TakeEvents(), "end50 ");
}

TEST_F(GesturesTest, TheWheelReportsPinches) {
    Wheel(0, 0, {0, 1});
    Wheel(0, 0, {0, -2});
    EXPECT_EQ(TakeEvents(), "out40 in80 ") << "each notch must count as 40 pixels";
    Frame(0.15);
    EXPECT_EQ(TakeEvents(), "") << "the gesture must last until the wheel has rested for 0.2 seconds";
    Frame(0.1);
    Frame(1);
    EXPECT_EQ(TakeEvents(), "up0 ") << "the gesture must end once";
}

TEST_F(GesturesTest, TouchesOnAWindowAreNoGestures) {
    Press(-400, 0);
    Move(100, 0);
    Release(100, 0);
    Wheel(-400, 0, {0, 1});
    Frame(1);
    EXPECT_EQ(TakeEvents(), "");
    Press(100, 0);
    Move(-400, 0);
    Release(-400, 0);
    EXPECT_EQ(TakeEvents(), "start100 swipe-500 end-500 up-400 ")
        << "a gesture that started outside must continue on a window";
}

TEST_F(GesturesTest, AnyCallbackMayDisableTheRecogniser) {
    struct Case {
        const char* firstEvent;
        void (*play)();
    };
    for (auto& [firstEvent, play] : {
             Case{"tap", [] { Tap(100, 0); }},
             {"start",
              [] {
                  Press(100, 0);
                  Move(150, 0);
                  Move(200, 0);
                  Release(200, 0);
              }},
             {"in",
              [] {
                  Press(100, 0, 0);
                  Press(200, 0, 1);
                  PointerInput::Move(0, At(150, 0));  // handled in the same frame as the release
                  Release(150, 0, 0);
                  Release(200, 0, 1);
              }},
         }) {
        onGesture = [&] { recogniser->SetEnabled(false); };
        play();
        std::string reported = TakeEvents();
        EXPECT_TRUE(reported.starts_with(firstEvent) &&
                    std::count(reported.begin(), reported.end(), ' ') == 1)
            << "only \"" << firstEvent << "\" must be reported, not: " << reported;
        onGesture = nullptr;
        Wheel(100, 0, {0, 1});  // ignored while the recogniser is disabled
        recogniser->SetEnabled(true);
        Frame(1);
        EXPECT_EQ(TakeEvents(), "") << "gestures from before must not continue";
    }
}

TEST_F(GesturesTest, PicksTheObjectUnderTheFinger) {
    auto cameraObject = SceneObject::Create("camera");
    cameraObject->GetTransform()->SetPosition({0, 0, -10});
    auto camera = cameraObject->Add<Camera>();
    camera->orthographic = true;
    camera->halfHeight = 320;  // half the screen: one unit per pixel
    auto lamp = SceneObject::Create("lamp");
    lamp->GetTransform()->SetPosition({100, 0, 0});
    lamp->Add<BoxCollider>()->size = {50, 50, 1};
    recogniser->cameras = {camera};
    Tap(110, 0);
    EXPECT_EQ(lastGesture.pickedObject, lamp);
    EXPECT_EQ(GestureRecogniser::MakeTapAtPointer().pickedObject, lamp);
    Tap(200, 0);
    EXPECT_FALSE(lastGesture.pickedObject);

    // A finger rests on the scene, while another one is pressed on the window and released over the lamp.
    Press(200, 0, 1);
    Press(-400, 0, 0);
    Release(110, 0, 0);
    EXPECT_EQ(GestureRecogniser::MakeTapAtPointer().pickedObject, lamp);
}

}  // namespace
