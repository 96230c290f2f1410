#include "engine/resources/AssetInfo.h"

#include <gtest/gtest.h>

#include "engine/resources/ResConfig.h"
#include "platform/FrameLoop.h"
#include "platform/canvas/Font.h"

using namespace Platform;
using namespace EngineCore;

namespace {

AssetInfo Lamp() { return {"lamp.prefab", SceneObject::CreateTemplate("lamp", false)}; }

TEST(AssetInfo, ACopyGoesWhenItComesBackEvenTwice) {
    auto lamp = Lamp();
    auto copy = lamp.GetAsset(), other = lamp.GetAsset();
    lamp.ReleaseAssetReference(copy);
    EXPECT_FALSE(lamp.CanRelease(false));
    lamp.ReleaseAssetReference(other);
    lamp.ReleaseAssetReference(other);
    EXPECT_TRUE(lamp.CanRelease(false));
    FrameLoop::RunFrame();
    EXPECT_FALSE(copy);
    EXPECT_FALSE(other);
    EXPECT_TRUE(lamp.GetAsset());
    EXPECT_FALSE(lamp.CanRelease(false));
}

TEST(AssetInfo, LightIsSharedAndNeverCopied) {
    auto light = SceneObject::CreateTemplate("light", false);
    AssetInfo info("Lightmap-0.exr", light);
    EXPECT_EQ(info.GetAsset(), light);
    info.ReleaseAssetReference(light);
    FrameLoop::RunFrame();
    EXPECT_TRUE(light);
}

TEST(AssetInfo, FontsAndWhatItsAuthorKeepsStayWhenASceneLeaves) {
    auto window = [](bool isOn, bool releases) {
        auto prefab = SceneObject::CreateTemplate("window", false);
        auto panel = SceneObject::CreateTemplate("panel", false);
        panel->SetParent(prefab.Get());
        prefab->SetActive(isOn);
        (isOn ? prefab : panel)->Add<ResConfig>()->ReleaseOnLevelLoaded = releases;
        return prefab;
    };
    EXPECT_TRUE(Lamp().CanRelease(true));
    for (bool isOn : {true, false}) {
        EXPECT_FALSE(AssetInfo("a.prefab", window(isOn, false)).CanRelease(true));
        EXPECT_TRUE(AssetInfo("a.prefab", window(isOn, true)).CanRelease(true));
    }
    AssetInfo font("kit.ttf", Font::Standard());
    EXPECT_FALSE(font.CanRelease(true));
    EXPECT_FALSE(font.CanRelease(false));
}

}  // namespace
