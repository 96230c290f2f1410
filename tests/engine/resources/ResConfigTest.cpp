#include "engine/resources/ResConfig.h"

#include <gtest/gtest.h>

#include "engine/kernel/LoadPriority.h"
#include "events/ResourceEvent.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/render/ParticleSystem.h"

using namespace Platform;
using namespace EngineCore;
using namespace EngineCoreEvents;

namespace {

// ResConfig is a component of effects. It reports the end of their life time, and can load a material for
// their particles. The spelling of its field AutoDestory is fixed by the prefabs.
TEST(ResConfig, CallsBackOnceAfterItsLifeTime) {
    Clock::UseManualTime(0);
    FrameLoop::RunFrame();  // The time before this frame doesn't count.
    auto runTwoSeconds = [] {
        for (int i = 0; i < 4; ++i) {
            Clock::Advance(0.5);
            FrameLoop::RunFrame();
        }
    };
    struct {
        const char* name;
        bool autoDestroy, isPaused;
        float lifeTime;  // in seconds
        int expectedCalls;
    } const cases[]{{"limited", true, false, 2, 1},
                    {"without AutoDestory", false, false, 2, 0},
                    {"paused", true, true, 2, 0},
                    {"unlimited", true, false, -1, 0}};
    for (auto& [name, autoDestroy, isPaused, lifeTime, expectedCalls] : cases) {
        auto config = SceneObject::Create("spark")->Add<ResConfig>();
        config->AutoDestory = autoDestroy;
        config->Paused = isPaused;
        config->LifeTime = lifeTime;
        int calls = 0;
        config->OnDestroyHandler = Bind([&] { ++calls; });
        runTwoSeconds();
        EXPECT_EQ(calls, 0) << name << ": must not call until more than the life time has passed";
        runTwoSeconds();
        EXPECT_EQ(calls, expectedCalls) << name;
        config->OnDestroyHandler = {};  // It refers to `calls`, which ends here.
    }
}

TEST(ResConfig, IsInactiveUntilItsParticleMaterialHasLoaded) {
    // The test answers the component's request for the material.
    SafeAction<const std::string&, const Ref<Object>&> onAsset;
    std::string requestedAsset;
    ResourceEvent::GetAssetEvent =
        Bind([&](const std::string& name, ResourceEvent::AssetCallback callback, LoadPriority) {
            requestedAsset = name;
            onAsset = callback;
        });
    int releasedAssets = 0;
    ResourceEvent::ReleaseAssetEvent = Bind([&] { ++releasedAssets; });

    auto prefab = SceneObject::CreateTemplate("spark", /*hasRect=*/false);  // Rects are for UI objects.
    prefab->Add<ParticleSystem>();
    prefab->Add<ResConfig>()->ParticleMaterialName = "glow.prefab";  // the prefab that has the material
    auto spark = Instantiate(*prefab);
    EXPECT_EQ(requestedAsset, "glow.prefab");
    EXPECT_FALSE(spark->IsActiveSelf());

    auto glow = SceneObject::CreateTemplate("glow", /*hasRect=*/false);
    auto material = Make<Material>();
    glow->Add<MeshRenderer>()->SetSharedMaterial(material);
    onAsset(requestedAsset, glow);
    FrameLoop::RunFrame();
    EXPECT_TRUE(spark->IsActiveSelf());
    EXPECT_EQ(spark->Get<ParticleSystem>()->SharedMaterial(), material);
    EXPECT_FALSE(spark->Get<ResConfig>()) << "must remove itself";
    EXPECT_EQ(releasedAssets, 1) << "must release the prefab with the material";
}

}  // namespace
