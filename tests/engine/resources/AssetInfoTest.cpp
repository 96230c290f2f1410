#include "engine/resources/AssetInfo.h"

#include <gtest/gtest.h>

#include <functional>

#include "engine/resources/ResConfig.h"
#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/canvas/Font.h"
#include "platform/render/Camera.h"

using namespace Platform;
using namespace EngineCore;

namespace {

// An AssetInfo is a cached asset. Each user of a prefab gets an instance; released ones stay in a pool for
// reuse. CanRelease() tells whether the asset can be dropped now or, with onLevel, when a scene ends.

Ref<SceneObject> ToObject(const AssetInfo::Asset& asset) { return static_cast<SceneObject*>(asset.Get()); }

struct AssetInfoTest : testing::Test {
    AssetInfoTest() {  // gives the prefab a component and a child, which the tests can change in instances
        prefab->Add<Camera>();
        SceneObject::CreateTemplate("shade", /*hasRect=*/false)->SetParent(prefab.Get());
    }
    Ref<SceneObject> prefab = SceneObject::CreateTemplate("lamp", /*hasRect=*/false);
    AssetInfo lamp{"lamp.prefab", prefab};
};

TEST_F(AssetInfoTest, ReusesUnchangedInstances) {
    auto first = lamp.GetAsset(), second = lamp.GetAsset();
    lamp.ReleaseAssetReference(first);
    lamp.ReleaseAssetReference(first);  // A second release must have no effect.
    EXPECT_FALSE(lamp.CanRelease(/*onLevel=*/false)) << "the asset must stay while `second` is in use";
    EXPECT_FALSE(ToObject(first)->IsActive());

    Scenes::Add("street", {});
    Scenes::SetActive("street");
    EXPECT_EQ(lamp.GetAsset(), first);
    EXPECT_TRUE(ToObject(first)->IsActive());
    EXPECT_EQ(ToObject(first)->GetScene()->name, "street");
    EXPECT_NE(lamp.GetAsset(), first) << "an instance in use must not be handed out again";
}

TEST_F(AssetInfoTest, NeverReusesChangedInstances) {
    std::vector<std::function<void(SceneObject&)>> changes{
        [](auto& object) { object.SetName("bulb"); },
        [](auto& object) { object.SetActive(false); },
        [](auto& object) { object.SetLayer(LayerDefine::UIShowLayer); },
        [](auto& object) {
            object.GetTransform()->SetLocalPosition({1, 0, 0});
        },
        [](auto& object) { object.template Get<Camera>()->viewAngle = 5; },
        [](auto& object) { object.template Get<Camera>()->SetEnabled(false); },
        [](auto& object) { object.template Add<ResConfig>(); },
        [](auto& object) { object.Child(0)->SetName("bulb"); },
        [](auto& object) { DestroyNow(object.Child(0)); },
        [](auto& object) { Destroy(&object); }};
    for (size_t i = 0; i < changes.size(); ++i) {
        auto changed = lamp.GetAsset();
        changes[i](*ToObject(changed));
        lamp.ReleaseAssetReference(changed);
        EXPECT_EQ(lamp.PoolCount(), 0u) << "after change " << i;
        FrameLoop::RunFrame();  // destroys the instance
        EXPECT_FALSE(changed) << "after change " << i;
    }
    EXPECT_TRUE(lamp.CanRelease(/*onLevel=*/false));
}

TEST_F(AssetInfoTest, KeepsThirtyInstancesUntilThePoolIsTrimmed) {
    std::vector<AssetInfo::Asset> instances;
    for (int i = 0; i < 32; ++i) instances.push_back(lamp.GetAsset());
    for (auto& instance : instances) lamp.ReleaseAssetReference(instance);
    EXPECT_EQ(lamp.PoolCount(), 30u);
    lamp.ReleaseRedudantAsset(/*releaseAll=*/false);  // trims the pool to 5 instances
    EXPECT_EQ(lamp.PoolCount(), 5u);
    lamp.ReleaseAsset();  // drops the prefab and the rest of the pool
    FrameLoop::RunFrame();
    EXPECT_TRUE(std::none_of(instances.begin(), instances.end(), [](auto& asset) { return bool(asset); }));
}

// An asset whose name contains ".exr" is a light map. It has no instances, even if it is a scene object.
TEST(AssetInfo, LightMapsAreShared) {
    auto lightMap = SceneObject::CreateTemplate("light map", /*hasRect=*/false);
    AssetInfo info("Lightmap-0.exr", lightMap);
    EXPECT_EQ(info.GetAsset(), lightMap);
    info.ReleaseAssetReference(lightMap);
    FrameLoop::RunFrame();
    EXPECT_TRUE(lightMap) << "the last user must not destroy the shared object";
}

// A prefab opts out of its release by ReleaseOnLevelLoaded = false in its component ResConfig. If the prefab
// is inactive, AssetInfo also looks for this component on descendants.
TEST(AssetInfo, SceneEndReleasesAllButFontsAndPrefabsThatOptOut) {
    auto makeWindow = [](bool isActive, bool releaseOnLevelLoaded) {
        auto prefab = SceneObject::CreateTemplate("window", /*hasRect=*/false);
        auto panel = SceneObject::CreateTemplate("panel", /*hasRect=*/false);
        panel->SetParent(prefab.Get());
        prefab->SetActive(isActive);
        auto& configOwner = isActive ? prefab : panel;
        configOwner->Add<ResConfig>()->ReleaseOnLevelLoaded = releaseOnLevelLoaded;
        return prefab;
    };
    auto canRelease = [](const AssetInfo::Asset& asset) {
        return AssetInfo("any name", asset).CanRelease(/*onLevel=*/true);
    };
    EXPECT_TRUE(canRelease(SceneObject::CreateTemplate("without ResConfig", /*hasRect=*/false)));
    for (bool isActive : {true, false}) {
        EXPECT_FALSE(canRelease(makeWindow(isActive, /*releaseOnLevelLoaded=*/false)));
        EXPECT_TRUE(canRelease(makeWindow(isActive, /*releaseOnLevelLoaded=*/true)));
    }
    EXPECT_FALSE(canRelease(Font::Default()));
    EXPECT_FALSE(AssetInfo("kit.ttf", Font::Default()).CanRelease(/*onLevel=*/false)) << "not even if unused";
}

}  // namespace
