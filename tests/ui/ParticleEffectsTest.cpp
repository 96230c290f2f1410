#include <gtest/gtest.h>

#include "platform/Clock.h"
#include "platform/canvas/Mask.h"
#include "support/Stage.h"
#include "ui/toolkit/ParticleEffects.h"

using namespace Platform;
using namespace KXGUI;

namespace {

// UIEffectScale adapts all particle systems below its object to the window that shows them.
TEST(ParticleEffectsTest, UIEffectScaleAppliesScaleSortingOrderAndMasks) {
    Stage stage;
    auto outerMask = AddObject<Image, Mask>(*Scenes::FindObject("UIRoot"), "outer");
    auto innerMask = AddObject<Image, Mask>(*outerMask, "inner");
    auto effect = SceneObject::Create("effect");
    auto sparks = SceneObject::Create("sparks", effect.Get())->Add<ParticleSystem>();
    sparks->startSize = 0.5f;
    sparks->GetTransform()->SetLocalScale({1, 1, 4});
    auto scale = effect->Add<UIEffectScale>();
    scale->SetMaskable(true);
    scale->SetScale(2);              // of each particle
    scale->SetRealScale({2, 3, 9});  // of the objects that have particle systems
    scale->SetSortingOrder(7);
    effect->SetParent(innerMask.Get());

    EXPECT_EQ(sparks->startSize, 2 * 0.5f);
    EXPECT_EQ(sparks->GetTransform()->LocalScale(), Vec3(2, 3, 4)) << "z must stay as it is";
    EXPECT_EQ(sparks->sortingOrder, 7);
    // The number of masks that clip the particles.
    auto maskCount = [&] { return MaskedMaterials::DepthOf(sparks->SharedMaterial().Get()); };
    EXPECT_EQ(maskCount(), 2);
    effect->SetActive(false);
    EXPECT_EQ(maskCount(), 0) << "inactive effects must have their original material";
}

TEST(ParticleEffectsTest, ChangingTheScaleRestartsBursts) {
    Stage stage;
    auto effect = SceneObject::Create("effect");
    auto sparks = SceneObject::Create("sparks", effect.Get())->Add<ParticleSystem>();
    sparks->rate = 0;
    sparks->loop = false;
    sparks->bursts = {{.time = 0, .count = 9}};
    auto scale = effect->Add<UIEffectScale>();
    stage.WaitSeconds(0.1f);
    EXPECT_EQ(sparks->Count(), 9u);
    scale->SetScale(2);  // removes all particles and restarts the particle system
    stage.WaitSeconds(0.1f);
    EXPECT_EQ(sparks->Count(), 9u) << "a new burst must replace the old one";
}

TEST(ParticleEffectsTest, ParticlesWithUnscaledTimeMoveWhileTheGameIsPaused) {
    Stage stage;
    // The components of a template start in JoinScene(), when their objects and settings are complete.
    auto effect = SceneObject::CreateTemplate("effect", /*hasRect=*/false);
    for (auto* name : {"scaled", "unscaled"}) SceneObject::Create(name, effect.Get())->Add<ParticleSystem>();
    effect->Find("unscaled")->Add<ParticleUnscaledTime>();
    effect->JoinScene();
    stage.Frame();
    Clock::scale = 0;  // pauses the game
    auto count = [&](const char* name) { return effect->Find(name)->Get<ParticleSystem>()->Count(); };
    size_t scaled = count("scaled"), unscaled = count("unscaled");
    stage.WaitSeconds(1);
    EXPECT_EQ(count("scaled"), scaled) << "no particles may be added while the game is paused";
    EXPECT_GT(count("unscaled"), unscaled + 5);
}

TEST(ParticleEffectsTest, ParticleScaleMultipliesTheScaleOfChildren) {
    Stage stage;
    auto effect = SceneObject::CreateTemplate("effect", /*hasRect=*/false);
    effect->Add<ParticleScale>()->scale = Vec3(2, 3, 1);
    auto sparks = SceneObject::Create("sparks", effect.Get());
    sparks->GetTransform()->SetLocalScale({1, 1, 4});
    effect->JoinScene();
    EXPECT_EQ(sparks->GetTransform()->LocalScale(), Vec3(2, 3, 4));
}

TEST(ParticleEffectsTest, UIEffectCanvasReplacesACanvasAndKeepsItsSortingOrder) {
    Stage stage;
    auto object = SceneObject::CreateTemplate("glow", /*hasRect=*/true);
    object->Add<Canvas>()->sortingOrder = 12;
    auto effectCanvas = object->Add<UIEffectCanvas>();
    object->JoinScene();
    EXPECT_EQ(effectCanvas->CustomSortOrder, 12);
    EXPECT_FALSE(object->Get<Canvas>());
}

}  // namespace
