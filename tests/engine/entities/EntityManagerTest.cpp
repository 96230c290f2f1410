#include "engine/entities/EntityManager.h"

#include <gtest/gtest.h>

#include "platform/render/Renderer.h"
#include "support/Stage.h"

using namespace QuarinGame;
using namespace Platform;

namespace {

// The tested entities are effects. The model of each is an instance of the asset glow.prefab, and
// stage.assetsInUse counts these instances. With the life cycle AUTO, the end of a scene destroys the effect.
struct EntityManagerTest : testing::Test {
    Stage stage;
    EntityManager& manager = EntityManager::Instance();

    // Destroys entities as the game does when a scene ends. The manager itself can still be used.
    void EndScene() { manager.ReleaseEntityManager(); }

    EntityManagerTest() {
        stage.AddAsset("glow.prefab", SceneObject::CreateTemplate("glow", /*hasRect=*/false));
    }
    Weak<EntityBase> LoadEffect(EntityLifecycle lifeCycle) {
        auto entity = manager.AllocEntity(EntityType::Effect, "glow.prefab");
        entity->LifeCycle = lifeCycle;
        entity->Load();
        stage.WaitSeconds(0.1f);
        return entity;
    }
};

TEST_F(EntityManagerTest, ReusesFreedEffectsAsIfTheyWereNew) {
    // Change everything that must be reset for the next user.
    auto effect = LoadEffect(EntityLifecycle::MANUAL);
    auto model = effect->EntityObject()->Owner();
    auto window = SceneObject::Create("window");
    model->SetParent(window.Get());
    model->SetLayer(LayerDefine::UIShowLayer);
    effect->SetEntityPosition({1, 2, 3});
    effect->SetEntityEulerRotation({0, 90, 0});
    effect->SetEntityScale(Vec3(2));
    effect->SetVisible(false);
    effect->EntityData = 5;
    int timesLoaded = 0;
    effect->OnEntityLoaded = Stage::CountCalls(timesLoaded);
    manager.FreeEntity(effect);
    // While it waits for reuse, the effect must survive the window that showed it, and the end of the scene.
    DestroyNow(window);
    EndScene();

    Scenes::Add("street", {});
    Scenes::SetActive("street");
    auto reused = manager.AllocEntity(EntityType::Effect, "glow.prefab");
    ASSERT_EQ(reused, effect);
    EXPECT_EQ(reused->LifeCycle, EntityLifecycle::AUTO);
    EXPECT_FALSE(reused->EntityData.has_value());
    EXPECT_FALSE(reused->Visible()) << "must be hidden until Load()";
    reused->Load();
    EXPECT_EQ(timesLoaded, 0) << "the callback of the former user must be removed";
    EXPECT_EQ(stage.assetsInUse, 1) << "must not load a second model";
    EXPECT_TRUE(reused->Visible());
    EXPECT_EQ(model->GetScene()->name, "street") << "must appear in the active scene";
    EXPECT_EQ(model->Layer(), LayerDefine::standard);
    auto transform = model->GetTransform();
    EXPECT_EQ(transform->Position(), Vec3(0));
    EXPECT_EQ(transform->Rotation(), noRotation);
    EXPECT_EQ(transform->LocalScale(), Vec3(1));
    EXPECT_EQ(manager.GetEntityByEntityId(model->Name()), reused)
        << "the model's name must be the entity's id";
}

TEST_F(EntityManagerTest, KeepsAtMostAHundredFreedEffectsOfAnAsset) {
    std::vector<Weak<EntityBase>> effects;
    for (int i = 0; i < 101; ++i) {
        effects.push_back(manager.AllocEntity(EntityType::Effect, "glow.prefab"));
        effects.back()->Load();
    }
    stage.WaitSeconds(0.1f);
    EXPECT_EQ(stage.assetsInUse, 101);
    for (auto& effect : effects) manager.FreeEntity(effect);
    EXPECT_EQ(stage.assetsInUse, 100) << "must destroy one effect and keep the others for reuse";
}

TEST_F(EntityManagerTest, FreeingALoadingEntityDestroysItAndCancelsTheLoad) {
    auto effect = manager.AllocEntity(EntityType::Effect, "glow.prefab");
    effect->Load();
    manager.FreeEntity(effect);
    stage.WaitSeconds(0.1f);
    EXPECT_EQ(stage.assetsInUse, 0);
    EXPECT_FALSE(effect);
}

TEST_F(EntityManagerTest, DestroysOnlyEntitiesWithAutoLifeCycleWhenASceneEnds) {
    auto manual = LoadEffect(EntityLifecycle::MANUAL), automatic = LoadEffect(EntityLifecycle::AUTO);
    EndScene();
    EXPECT_TRUE(manual);
    EXPECT_FALSE(automatic);
    EXPECT_EQ(stage.assetsInUse, 1);
}

}  // namespace
