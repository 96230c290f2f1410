#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/canvas/Mask.h"
#include "support/Stage.h"
#include "ui/toolkit/ParticleEffects.h"

using namespace Platform;
using namespace KXGUI;

namespace {

TEST(EffectTest, AdaptsParticlesToTheWindow) {
    Stage stage;
    auto inner = Put<Image, Mask>(*Put<Image, Mask>(*Scenes::FindObject("UIRoot"), "outer"), "inner");
    auto effect = SceneObject::Create("effect");
    auto sparks = SceneObject::Create("sparks", effect.Get())->Add<ParticleSystem>();
    sparks->startSize = 0.5f;
    sparks->GetTransform()->SetLocalScale({1, 1, 4});
    auto scale = effect->Add<UIEffectScale>();
    scale->SetMaskable(true);
    scale->SetScale(2);
    scale->SetRealScale({2, 3, 9});
    scale->SetSortingOrder(7);
    effect->SetParent(inner.Get());

    EXPECT_EQ(sparks->startSize, 1);
    EXPECT_EQ(sparks->GetTransform()->LocalScale(), Vec3(2, 3, 4));
    EXPECT_EQ(sparks->sortingOrder, 7);
    auto depth = [&] { return MaskedMaterials::DepthOf(sparks->SharedMaterial().Get()); };
    EXPECT_EQ(depth(), 2);
    effect->SetActive(false);
    EXPECT_EQ(depth(), 0);
}

TEST(EffectTest, ChangingTheScaleRestartsBursts) {
    Stage stage;
    auto effect = SceneObject::Create("effect");
    auto sparks = SceneObject::Create("sparks", effect.Get())->Add<ParticleSystem>();
    sparks->rate = 0;
    sparks->loop = false;
    sparks->bursts = {{0, 9}};
    auto scale = effect->Add<UIEffectScale>();
    stage.Run(0.1f);
    EXPECT_EQ(sparks->Count(), 9u);
    scale->SetScale(2);
    stage.Run(0.1f);
    EXPECT_EQ(sparks->Count(), 9u);
}

TEST(EffectTest, UnscaledParticlesMoveWhileTheGameIsPaused) {
    Stage stage;
    auto effect = SceneObject::CreateTemplate("effect", false);
    auto grow = effect->Add<ParticleScale>();
    grow->scale = Vec3(2, 3, 1);
    for (auto* name : {"still", "free"}) SceneObject::Create(name, effect.Get())->Add<ParticleSystem>();
    effect->Find("free")->Add<ParticleUnscaledTime>();
    effect->JoinScene();
    stage.Frame();
    EXPECT_EQ(effect->Find("free")->GetTransform()->LocalScale(), Vec3(2, 3, 1));
    Clock::scale = 0;
    auto count = [&](const char* name) { return effect->Find(name)->Get<ParticleSystem>()->Count(); };
    size_t still = count("still"), free = count("free");
    stage.Run(1);
    EXPECT_EQ(count("still"), still);
    EXPECT_GT(count("free"), free + 5);
}

TEST(EffectTest, TakesOverTheSortingOrderOfItsCanvas) {
    Stage stage;
    auto object = SceneObject::CreateTemplate("glow", true);
    object->Add<Canvas>()->sortingOrder = 12;
    auto order = object->Add<UIEffectCanvas>();
    object->JoinScene();
    EXPECT_EQ(order->CustomSortOrder, 12);
    EXPECT_FALSE(object->Get<Canvas>());
}

}  // namespace
