#include "platform/render/Renderer.h"

#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/SceneObject.h"
#include "platform/render/Device.h"
#include "platform/render/VideoPlayer.h"
#include "support/ErrorLines.h"

using namespace Platform;

TEST(Renderer, OwnMaterialIsACopyOfTheSharedOne) {
    auto shared = Make<Material>(Shader::Find("UI/Default"));
    auto one = SceneObject::Create("one")->Add<MeshRenderer>(),
         two = SceneObject::Create("two")->Add<MeshRenderer>();
    EXPECT_FALSE(one->OwnMaterial()) << "must be null without a material to copy";
    one->SetSharedMaterial(shared);
    two->SetSharedMaterial(shared);
    auto copy = one->OwnMaterial();
    EXPECT_NE(copy, shared);
    EXPECT_EQ(one->OwnMaterial(), copy) << "the copy must be reused";
    EXPECT_EQ(two->SharedMaterial(), shared) << "other renderers must keep the shared material";
    one->SetSharedMaterial(shared);
    EXPECT_EQ(one->SharedMaterial(), shared) << "must replace the copy";
}

TEST(Renderer, DrawsACubeIfTheMeshIsMissing) {
    SceneObject::Create("camera")->Add<Camera>();
    auto renderer = SceneObject::Create("incomplete")->Add<MeshRenderer>();
    renderer->GetTransform()->SetPosition({0, 0, 5});
    ExpectErrorLine("incomplete: no mesh");
    FrameLoop::RunFrame();
    FrameLoop::RunFrame();  // must not log the error again
    EXPECT_EQ(Device::Get().frame.draws, 1);
}

TEST(VideoPlayer, PlaysAClipOnceAndCallsBackAtItsEnd) {
    Clock::UseManualTime(0);
    auto clip = Make<VideoClip>();
    clip->framesPerSecond = 10;
    for (int i = 0; i < 5; ++i) clip->pictures.push_back(Make<Texture>(4, 4));
    auto player = SceneObject::Create("panel")->Add<VideoPlayer>();
    player->target = Make<RenderTexture>(4, 4);
    int ends = 0;
    player->onEnd = Bind(/*receiver=*/nullptr, [&] { ++ends; });
    player->SetClip(clip);
    player->Pause();                // it would start by itself
    auto wait = [](int pictures) {  // for the time in which the clip shows so many pictures
        for (int i = 0; i < pictures; ++i) {
            Clock::Advance(0.1);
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
