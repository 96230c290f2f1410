#include "game/search/ScreenDrawer.h"

#include <gtest/gtest.h>

#include "events/InputEvent.h"
#include "platform/pointer/Gestures.h"
#include "support/SmallScreen.h"

using namespace Platform;
using namespace QuarinGame;
namespace InputEvent = EngineCore::EngineCoreEvents::InputEvent;

namespace {

// ScreenDrawer draws the mask of fog or darkness: black with white holes. Swipes wipe trails into the fog
// (MULTIPLE) or move the light of a torch (SINGLE). A brush draws one trail for up to 3 s, or the torch.
struct ScreenDrawerTest : testing::Test, SmallScreen {
    ScreenDrawerTest() : SmallScreen(160, 90) {}

    Weak<ScreenDrawer> drawer = ScreenDrawer::instance();

    // Moves the finger 4 pixels to the right every 0.1 s. It stays down: further calls continue the swipe.
    void Swipe(float fromX, float toX, float y) {
        for (float x = fromX; x <= toX; x += 4) {
            Gesture gesture;
            gesture.position = {x, y};
            gesture.deltaPosition = {4, 0};
            InputEvent::OnSwipe(gesture);
            RunFrames(1, /*secondsPerFrame=*/0.1f);
        }
    }
    size_t BrushCount() { return drawer->Owner()->ChildCount(); }  // Each brush is a child object.
    // Brightness of the drawing, from 0 to 255.
    int BrightnessAt(int x, int y) { return At(Read(*drawer->DrawingTexture()), x, y)[0]; }
};

}  // namespace

TEST_F(ScreenDrawerTest, ATrailFadesExceptDuringPauses) {
    drawer->Begin(ScreenDrawer::PaintBrushMode::MULTIPLE);
    Swipe(40, 80, 30);
    EXPECT_GT(BrightnessAt(60, 30), 230);
    EXPECT_EQ(BrightnessAt(60, 60), 0);
    EXPECT_EQ(BrightnessAt(120, 30), 0);
    RunFrames(1, 9);  // 1 s of swiping and 9 s: half of the 20 s in which a trail fades
    EXPECT_NEAR(BrightnessAt(60, 30), 128, 13);
    drawer->PauseAllBrush();
    RunFrames(3, 100);
    drawer->ResumeAllBrush();
    RunFrames(1);
    EXPECT_NEAR(BrightnessAt(60, 30), 128, 13);
    RunFrames(2, 10);
    EXPECT_EQ(BrightnessAt(60, 30), 0);
}

TEST_F(ScreenDrawerTest, ANewTrailReusesTheBrushOfAFadedOne) {
    drawer->Begin(ScreenDrawer::PaintBrushMode::MULTIPLE);
    Swipe(40, 80, 30);
    RunFrames(3, 10);  // A trail fades in 20 s.
    size_t brushes = BrushCount();
    Swipe(100, 120, 60);
    EXPECT_EQ(BrushCount(), brushes);
    EXPECT_GT(BrightnessAt(110, 60), 230);
    EXPECT_EQ(BrightnessAt(90, 45), 0) << "no line must lead from the old trail to the new one";
}

TEST_F(ScreenDrawerTest, ALongSwipeTakesANewBrushEveryThreeSeconds) {
    drawer->Begin(ScreenDrawer::PaintBrushMode::MULTIPLE);
    for (int i = 0; i < 5; ++i) Swipe(20, 72, 10 + 15.f * static_cast<float>(i));  // takes 7 s
    EXPECT_EQ(BrushCount(), 3u);
}

TEST_F(ScreenDrawerTest, TheTorchFollowsSwipesOnlyAndFadesAfterThem) {
    drawer->Begin(ScreenDrawer::PaintBrushMode::SINGLE);
    RunFrames(1, 60);
    EXPECT_EQ(BrightnessAt(80, 45), 255) << "the torch must light the middle before the first swipe";
    EXPECT_EQ(BrightnessAt(40, 45), 0);
    Swipe(40, 80, 45);
    EXPECT_EQ(BrightnessAt(80, 45), 255);
    EXPECT_GT(BrightnessAt(100, 45), 200) << "the torch must light points 20 pixels from its centre";
    EXPECT_EQ(BrightnessAt(40, 45), 0) << "the torch must leave no trail";
    InputEvent::OnTouchDown(Gesture{.position = {140, 45}});
    InputEvent::OnOneFingerTouchup(Gesture{.position = {140, 45}});
    RunFrames(1, 10);
    EXPECT_EQ(BrightnessAt(80, 45), 255) << "a tap must neither move nor end the torch";
    InputEvent::OnSwipeEnd({});
    RunFrames(1, 1.5f);  // half of the time in which the torch fades
    EXPECT_NEAR(BrightnessAt(80, 45), 128, 2);
    Swipe(120, 124, 45);
    EXPECT_EQ(BrightnessAt(120, 45), 255) << "a new swipe must take over the fading torch";
    EXPECT_EQ(BrightnessAt(60, 45), 0);
    InputEvent::OnSwipeEnd({});
    RunFrames(2, 2);
    EXPECT_EQ(BrightnessAt(120, 45), 0);
    Swipe(40, 44, 45);
    EXPECT_EQ(BrightnessAt(40, 45), 255);
    EXPECT_EQ(BrushCount(), 1u);
}

TEST_F(ScreenDrawerTest, DrawsNothingWhileDisabledAndGetsANewTextureAfterwards) {
    drawer->Begin(ScreenDrawer::PaintBrushMode::SINGLE);
    Swipe(8, 20, 45);
    auto before = drawer->DrawingTexture();
    drawer->SetEnabled(false);
    EXPECT_FALSE(drawer->DrawingTexture());
    RunFrames(2, 2);
    EXPECT_EQ(Device::Get().frame.draws, 0);
    drawer->SetEnabled(true);
    EXPECT_NE(drawer->DrawingTexture(), before);
    RunFrames(2);
    EXPECT_EQ(BrightnessAt(20, 45), 255) << "the torch must stay where it was";
}
