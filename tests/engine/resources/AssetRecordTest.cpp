#include "engine/resources/AssetRecord.h"

#include <gtest/gtest.h>

#include "engine/resources/ResConfig.h"
#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/canvas/Font.h"

using namespace Platform;
using namespace EngineCore;

namespace {

AssetRecord Record(const std::string& name, const Ref<Object>& asset) {
    return {name, std::make_shared<AssetLoad>(true, asset)};
}
AssetRecord Lamp() { return Record("lamp.prefab", SceneObject::CreateTemplate("lamp", false)); }

TEST(AssetRecord, KeepsThirtyCopiesForThoseWhoComeNext) {
    auto lamp = Lamp();
    std::vector<AssetRecord::Asset> copies;
    for (int i = 0; i < 32; ++i) copies.push_back(lamp.Take());
    EXPECT_FALSE(lamp.CanRelease());
    for (auto& copy : copies) lamp.GiveBack(copy);
    EXPECT_TRUE(lamp.CanRelease());
    FrameLoop::RunFrame();
    EXPECT_TRUE(copies[29]);
    EXPECT_FALSE(copies[30]);

    DestroyNow(copies[0]);  // with its scene
    EXPECT_EQ(lamp.Take(), copies[1]);
    lamp.TrimPool(5);
    FrameLoop::RunFrame();
    EXPECT_FALSE(copies[24]);
    EXPECT_TRUE(copies[25]);
}

TEST(AssetRecord, ACopyThatComesBackTwiceIsNotLentTwice) {
    auto lamp = Lamp();
    auto copy = lamp.Take();
    lamp.GiveBack(copy);
    lamp.GiveBack(copy);
    FrameLoop::RunFrame();
    EXPECT_FALSE(copy);
    EXPECT_TRUE(lamp.Take());
    EXPECT_EQ(lamp.Uses(), 1);
}

TEST(AssetRecord, ACopyThatGoesWithThisFrameIsLentToNobody) {
    auto lamp = Lamp();
    Scenes::Add("office", {});
    Scenes::Add("street", {});
    Scenes::SetActive("street");
    auto destroyed = lamp.Take(), inTheStreet = lamp.Take(), pooled = lamp.Take();
    Destroy(destroyed);
    lamp.GiveBack(destroyed);
    lamp.GiveBack(pooled);
    Scenes::Unload("street");
    lamp.GiveBack(inTheStreet);
    auto next = lamp.Take(), another = lamp.Take();
    FrameLoop::RunFrame();
    EXPECT_TRUE(next);
    EXPECT_TRUE(another);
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
