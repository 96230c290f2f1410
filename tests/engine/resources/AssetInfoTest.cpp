#include "engine/resources/AssetInfo.h"

#include <gtest/gtest.h>

#include "engine/resources/ResConfig.h"
#include "platform/FrameLoop.h"
#include "platform/canvas/Font.h"

using namespace Platform;
using namespace EngineCore;

namespace {

AssetInfo Info(const std::string& name, const Ref<Object>& asset) {
    return {name, std::make_shared<AssetLoad>(true, asset)};
}
AssetInfo Lamp() { return Info("lamp.prefab", SceneObject::CreateTemplate("lamp", false)); }

TEST(AssetInfo, ACopyGoesWhenItComesBackEvenTwice) {
    auto lamp = Lamp();
    auto copy = lamp.GetAsset(), other = lamp.GetAsset();
    lamp.ReleaseAssetReference(copy);
    EXPECT_FALSE(lamp.CanRelease());
    lamp.ReleaseAssetReference(other);
    lamp.ReleaseAssetReference(other);
    EXPECT_TRUE(lamp.CanRelease());
    FrameLoop::RunFrame();
    EXPECT_FALSE(copy);
    EXPECT_FALSE(other);
    EXPECT_TRUE(lamp.GetAsset());
    EXPECT_FALSE(lamp.CanRelease());
}

TEST(AssetInfo, LightIsSharedAndNeverCopied) {
    auto light = SceneObject::CreateTemplate("light", false);
    auto info = Info("Lightmap-0.exr", light);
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
    EXPECT_TRUE(Lamp().CanReleaseOnLevel());
    for (bool isOn : {true, false}) {
        EXPECT_FALSE(Info("a.prefab", window(isOn, false)).CanReleaseOnLevel());
        EXPECT_TRUE(Info("a.prefab", window(isOn, true)).CanReleaseOnLevel());
    }
    auto font = Info("kit.ttf", Font::Standard());
    EXPECT_FALSE(font.CanReleaseOnLevel());
    EXPECT_FALSE(font.CanRelease());
}

}  // namespace
