// Entities: the items, decorations and effects that the game adds to a scene at run time.
#include "game/scenes/SceneBase.h"

#include <gmock/gmock.h>

#include "platform/render/Renderer.h"
#include "support/ErrorLines.h"
#include "support/Stage.h"
#include "support/TablesFile.h"

using namespace QuarinGame;
using namespace Platform;
using testing::UnorderedElementsAre;

namespace {

struct Entities : testing::Test {
    Stage stage;
    EntityManager& manager = EntityManager::Instance();

    Entities() {
        auto cup = SceneObject::CreateTemplate("cup", /*hasRect=*/false);  // Only UI objects have a rect.
        cup->GetTransform()->SetLocalPosition({5, 0, 0});
        auto renderer = cup->Add<MeshRenderer>();
        renderer->SetMesh(Mesh::Cube());
        renderer->SetSharedMaterial(Platform::Make<Material>(Shader::Find("Unlit/Mesh")));
        stage.AddAsset("cup.prefab", cup);
    }
    Weak<EntityBase> AddLoadedCup(EntityType type, std::shared_ptr<ItemInfoJson> itemInfo) {
        auto entity = manager.AllocEntity(type, "cup.prefab");
        entity->EntityData = std::move(itemInfo);
        entity->Load();
        stage.WaitSeconds(0.1f);  // until the asset has loaded
        return entity;
    }
};

TEST_F(Entities, ItemsRemoveTheirPlacesFromTheListButDecorationsDont) {
    auto itemInfo = std::make_shared<ItemInfoJson>();
    itemInfo->itemID = 10001;
    for (float x : {1, 2, 3}) itemInfo->itemPos.push_back({.pos = {x, 0, 0}});  // the free places
    // One error for each of the two items, as the configuration tables are empty in this test.
    ExpectErrorLine("no item :10001");
    ExpectErrorLine("no item :10001");
    auto first = AddLoadedCup(EntityType::Scene_Object, itemInfo),
         second = AddLoadedCup(EntityType::Scene_Object, itemInfo);
    ASSERT_EQ(itemInfo->itemPos.size(), 1u) << "each item must take its place out of the list";
    EXPECT_THAT(
        (std::vector{first->EntityPosition().x, second->EntityPosition().x, itemInfo->itemPos[0].pos.x}),
        UnorderedElementsAre(1, 2, 3));
    AddLoadedCup(EntityType::Scene_Decoration, itemInfo);
    EXPECT_EQ(itemInfo->itemPos.size(), 1u) << "a decoration must leave its place in the list";
    EXPECT_EQ(manager.GetEntityByEntityId(first->EntityObject()->Owner()->Name()).Get(), first.Get())
        << "the object's name must be the entity's id";
}

TEST_F(Entities, ItemsCanBeMadePickableBeforeTheyHaveLoaded) {
    auto entity = manager.AllocEntity(EntityType::Scene_Object, "cup.prefab");
    dynamic_cast<SceneItemEntity*>(entity.Get())->SetCanBePicked(true);
    // This entity has no EntityData, and so neither places nor an item id.
    ExpectErrorLine("no position data");
    ExpectErrorLine("no item :0");
    entity->Load();
    stage.WaitSeconds(0.1f);
    EXPECT_TRUE(entity->EntityObject()->Owner()->GetBelow<BoxCollider>()->IsEnabled())
        << "must enable the collider for taps, which the entity adds";
    EXPECT_EQ(entity->EntityPosition().x, 5) << "must keep the asset's position if there are no places";
}

TEST_F(Entities, KeepTheTransformAndVisibilitySetBeforeTheyLoad) {
    auto scene = Platform::Make<NormalScene>();
    auto effect = scene->AddEffect("cup.prefab", {1, 2, 3}, {0, 90, 0}, Vec3(2));
    effect->SetVisible(false);
    stage.WaitSeconds(0.1f);
    EXPECT_FALSE(effect->Visible());
    auto transform = effect->EntityObject()->GetTransform();
    EXPECT_TRUE(Near(transform->Position(), Vec3(1, 2, 3)));
    EXPECT_TRUE(Near(transform->Euler(), Vec3(0, 90, 0)));
    EXPECT_TRUE(Near(transform->LocalScale(), Vec3(2)));
    scene->DestoryEntityFromScene(effect);
    EXPECT_TRUE(scene->AllSceneEntities().empty());
    EXPECT_EQ(stage.assetsInUse, 0) << "the asset must be released";
}

TEST_F(Entities, ReportAMissingAsset) {
    auto missing = manager.AllocEntity(EntityType::Effect, "nothing.prefab");
    ExpectErrorLine("can not find asset: nothing.prefab");  // from the resource module
    ExpectErrorLine("asset :nothing.prefab not found");     // from the entity
    missing->Load();
    stage.WaitSeconds(0.1f);
    EXPECT_EQ(missing->AssetLoadStatus(), ResStatus::ERROR);
}

}  // namespace
