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

TEST(ResConfig, CallsBackOnceAfterItsLifeTime) {
    Clock::UseManualTime(0);
    FrameLoop::RunFrame();
    struct {
        bool counts, paused;
        float life;
        int over;
    } const cases[]{{true, false, 2, 1}, {false, false, 2, 0}, {true, true, 2, 0}, {true, false, -1, 0}};
    for (auto& [counts, paused, life, over] : cases) {
        auto config = SceneObject::Create("spark")->Add<ResConfig>();
        config->AutoDestory = counts;
        config->Paused = paused;
        config->LifeTime = life;
        int times = 0;
        config->OnDestroyHandler = Bind(nullptr, [&] { ++times; });
        for (int i = 0; i < 4; ++i) {
            Clock::Advance(0.5);
            FrameLoop::RunFrame();
        }
        EXPECT_EQ(times, 0);
        for (int i = 0; i < 4; ++i) {
            Clock::Advance(0.5);
            FrameLoop::RunFrame();
        }
        EXPECT_EQ(times, over) << counts << paused << life;
        config->OnDestroyHandler = {};
    }
}

TEST(ResConfig, IsInactiveUntilItsParticleMaterialHasLoaded) {
    SafeAction<const std::string&, const Ref<Object>&> answer;
    std::string asked;
    ResourceEvent::GetAssetEvent =
        Bind(nullptr, [&](const std::string& name, ResourceEvent::AssetCallback callback, LoadPriority) {
            asked = name;
            answer = callback;
        });
    int givenBack = 0;
    ResourceEvent::ReleaseAssetEvent = Bind(nullptr, [&] { ++givenBack; });

    auto prefab = SceneObject::CreateTemplate("spark", false);
    prefab->Add<ParticleSystem>();
    prefab->Add<ResConfig>()->ParticleMaterialName = "glow.prefab";
    auto spark = Instantiate(*prefab);
    EXPECT_EQ(asked, "glow.prefab");
    EXPECT_FALSE(spark->IsActiveSelf());

    auto glow = SceneObject::CreateTemplate("glow", false);
    auto material = Make<Material>();
    glow->Add<MeshRenderer>()->SetSharedMaterial(material);
    answer(asked, glow);
    FrameLoop::RunFrame();
    EXPECT_TRUE(spark->IsActiveSelf());
    EXPECT_EQ(spark->Get<ParticleSystem>()->SharedMaterial(), material);
    EXPECT_FALSE(spark->Get<ResConfig>());
    EXPECT_EQ(givenBack, 1);
}

}  // namespace
