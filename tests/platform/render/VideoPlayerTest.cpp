#include "platform/render/VideoPlayer.h"

#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"

using namespace Platform;

TEST(VideoPlayer, PlaysAClipOnceAndCallsBackAtItsEnd) {
    Clock::UseManualTime(0);
    auto clip = Make<VideoClip>();
    clip->framesPerSecond = 10;
    for (int i = 0; i < 5; ++i) clip->pictures.push_back(Make<Texture>(4, 4));
    auto player = SceneObject::Create("panel")->Add<VideoPlayer>();
    player->target = Make<RenderTexture>(4, 4);
    int ends = 0;
    player->onEnd = Bind([&] { ++ends; });
    player->SetClip(clip);
    player->Pause();  // else it would start by itself
    auto wait = [](int pictures) {
        for (int i = 0; i < pictures; ++i) {
            Clock::Advance(0.1);  // the clip shows each picture for this time
            FrameLoop::RunFrame();
        }
    };
    wait(3);
    EXPECT_EQ(player->Frame(), 0) << "must not advance while paused";
    player->Play();
    wait(3);
    EXPECT_EQ(player->Frame(), 3);
    EXPECT_EQ(ends, 0);
    wait(5);
    EXPECT_EQ(player->Frame(), 4) << "must stay at the last picture";
    EXPECT_EQ(ends, 1);
    player->Play();
    wait(1);
    EXPECT_LT(player->Frame(), 3) << "must restart from the first picture";
}
