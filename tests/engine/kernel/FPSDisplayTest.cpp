#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/assets/Prefab.h"
#include "platform/canvas/CanvasScene.h"

using namespace Platform;

namespace {

TEST(FPSDisplay, ShowsTheSmoothedFrameTimeInTheCorner) {
    Clock::UseManualTime(0);
    CanvasScene scene;
    auto object = scene.AddWindow("fps", 0);
    object->Add(ComponentClass::Find("FPSDisplay")->make());
    for (int i = 0; i < 100; ++i) {
        Clock::Advance(0.02);
        FrameLoop::RunFrame();
    }
    EXPECT_EQ(object->Get<Text>()->GetText(), "20.0 ms (50 fps)");
    auto upperLeft = object->GetRect()->WorldCorners()[1];
    EXPECT_EQ(upperLeft, Vec3(-568, 320, 0))
        << "the canvas has 1136 x 640 units, with the origin in its middle";
    Clock::Advance(0.12);  // A single long frame counts with a tenth of its time.
    FrameLoop::RunFrame();
    EXPECT_EQ(object->Get<Text>()->GetText(), "30.0 ms (33 fps)");
}

}  // namespace
