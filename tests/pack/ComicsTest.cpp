#include <gtest/gtest.h>

#include "engine/kernel/LoadPriority.h"
#include "events/ResourceEvent.h"
#include "platform/assets/AssetKinds.h"
#include "support/Stage.h"

using namespace Platform;
using namespace EngineCore::EngineCoreEvents;

namespace {

TEST(Comics, PackAClipOfTenFramesForEachPanel) {
    Stage stage;
    Ref<VideoClip> clip;
    auto take = [&clip](const std::string&, const Ref<Object>& asset) {
        clip = Ref<VideoClip>(dynamic_cast<VideoClip*>(asset.Get()));
    };
    ResourceEvent::GetAssetEvent("1-1-7-3.mp4", Bind(take), EngineCore::LoadPriority::HighPrior);
    for (int i = 0; !clip && i < 600; ++i) stage.Frame();
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->name, "1-1-7-3");
    EXPECT_EQ(clip->pictures.size(), 10u);
}

}  // namespace
