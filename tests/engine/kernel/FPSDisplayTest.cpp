#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/assets/Prefab.h"
#include "platform/canvas/CanvasScene.h"

using namespace Platform;

namespace {

TEST(FPSDisplay, ShowsTheSmoothedFrameTimeInTheCorner) {
    Clock::UseManualTime(0);
    CanvasScene scene;
    auto object = scene.AddWindow("speed", 0);
    object->Add(ComponentClass::Find("FPSDisplay")->make());
    for (int i = 0; i < 100; ++i) {
        Clock::Advance(0.02);
        FrameLoop::RunFrame();
    }
    EXPECT_EQ(object->Get<Text>()->GetText(), "20.0 ms (50 fps)");
    EXPECT_EQ(object->GetRect()->WorldCorners()[1], Vec3(-568, 320, 0));
    Clock::Advance(0.12);
    FrameLoop::RunFrame();
    EXPECT_EQ(object->Get<Text>()->GetText(), "30.0 ms (33 fps)");
}

}  // namespace
