#include "engine/resources/AssetRecord.h"

#include <gtest/gtest.h>

#include "engine/resources/ResConfig.h"
#include "platform/FrameLoop.h"
#include "platform/canvas/Font.h"

using namespace Platform;
using namespace EngineCore;

namespace {

AssetRecord Record(const std::string& name, const Ref<Object>& asset) {
    return {name, std::make_shared<AssetLoad>(true, asset)};
}
AssetRecord Lamp() { return Record("lamp.prefab", SceneObject::CreateTemplate("lamp", false)); }

TEST(AssetRecord, ACopyGoesWhenItComesBackEvenTwice) {
    auto lamp = Lamp();
    auto copy = lamp.Take(), other = lamp.Take();
    lamp.GiveBack(copy);
    EXPECT_FALSE(lamp.CanRelease());
    lamp.GiveBack(other);
    lamp.GiveBack(other);
    EXPECT_TRUE(lamp.CanRelease());
    FrameLoop::RunFrame();
    EXPECT_FALSE(copy);
    EXPECT_FALSE(other);
    EXPECT_TRUE(lamp.Take());
    EXPECT_FALSE(lamp.CanRelease());
}

TEST(AssetRecord, LightIsSharedAndNeverCopied) {
    auto light = SceneObject::CreateTemplate("light", false);
    auto record = Record("Lightmap-0.exr", light);
    EXPECT_EQ(record.Take(), light);
    record.GiveBack(light);
    FrameLoop::RunFrame();
    EXPECT_TRUE(light);
}

TEST(AssetRecord, FontsAndWhatItsAuthorKeepsStayWhenASceneLeaves) {
    auto window = [](bool isOn, bool releases) {
        auto prefab = SceneObject::CreateTemplate("window", false);
        auto panel = SceneObject::CreateTemplate("panel", false);
        panel->SetParent(prefab.Get());
        prefab->SetActive(isOn);
        (isOn ? prefab : panel)->Add<ResConfig>()->ReleaseOnLevelLoaded = releases;
        return prefab;
    };
    EXPECT_FALSE(Lamp().StaysWhenSceneLeaves());
    for (bool isOn : {true, false}) {
        EXPECT_TRUE(Record("a.prefab", window(isOn, false)).StaysWhenSceneLeaves());
        EXPECT_FALSE(Record("a.prefab", window(isOn, true)).StaysWhenSceneLeaves());
    }
    auto font = Record("kit.ttf", Font::Standard());
    EXPECT_TRUE(font.StaysWhenSceneLeaves());
    EXPECT_FALSE(font.CanRelease());
}

}  // namespace
