#include "game/scenes/Entities.h"

#include "config/tables/SceneTables.h"
#include "engine/entities/EntityFactory.h"
#include "engine/kernel/GameObjectUtil.h"
#include "platform/Log.h"
#include "platform/render/Renderer.h"

namespace QuarinGame {

using namespace Platform;

// Entities are the objects of a search scene: decorations, and items for the player to find. Each has a
// component on its model, the EntityObject. An item's component also has the collider for taps.
SceneItemEntityObject::SceneItemEntityObject(SceneObject& model) {
    EngineCore::GameObjectUtil::SetLayer(&model, LayerDefine::SceneTargetObjectLayer);
    if (auto renderer = model.GetBelow<Renderer>())
        m_entityCollider = EngineCore::GameObjectUtil::GetOrAddComponent<BoxCollider>(renderer->Owner());
}
void SceneItemEntityObject::SetIsEnable(bool isEnable) {
    if (m_entityCollider) m_entityCollider->SetEnabled(isEnable);
}
void SceneItemEntityObject::SetColliderScale(float scaleFactor) {
    if (m_entityCollider) m_entityCollider->size *= scaleFactor;
}

bool PlacedEntity::MoveToRandomPlace(bool removePlace) {
    auto* info = ItemInfo();  // the kind of object, such as "cup", with its places in this scene
    auto place = info ? info->PickPlace(removePlace) : std::nullopt;
    if (!place) return false;
    SetEntityPosition(place->pos);
    SetEntityScale(place->scale);
    SetEntityEulerRotation(place->rotate);
    // Objects with a smaller z are in front. Without this order, the distance from the camera would decide,
    // and overlapping objects could swap while the camera turns.
    if (auto renderer = m_entityObject->Owner()->GetBelow<Renderer>())
        renderer->sortingOrder = static_cast<int>(-place->pos.z * 10000);
    // The entity's LightTexture is the light map of the whole scene. Select the part for this place.
    m_entityObject->SetLightMap(LightTexture, place->offset, place->tiling);
    return true;
}

void SceneDecorationEntity::OnLoadedRes(SceneObject& model) {
    m_entityObject = model.Add<EntityObjectBase>();
    MoveToRandomPlace(/*removePlace=*/false);  // Several decorations of a kind may share a place.
}
REGISTER_ENTITY(Scene_Decoration, SceneDecorationEntity)

void SceneItemEntity::OnLoadedRes(SceneObject& model) {
    auto component = Make<SceneItemEntityObject>(model);
    model.Add(component);
    m_entityObject = component;
    component->SetIsEnable(m_canBePicked);
    auto* info = ItemInfo();
    auto id = info ? info->itemID : 0;
    if (!MoveToRandomPlace(/*removePlace=*/true))
        DebugUtil::LogError("SceneItem no position data, ItemName:", info ? info->itemName : "",
                            " , ItemID:", id);
    auto* exhibit = Confexhibit::Get(id);  // the table row for this kind of item
    if (!exhibit) return DebugUtil::LogError("no item :", id, "in exhibit ");
    component->SetColliderScale(exhibit->colliderScale);
}
REGISTER_ENTITY(Scene_Object, SceneItemEntity)
void SceneItemEntity::SetCanBePicked(bool canBePicked) {
    m_canBePicked = canBePicked;
    if (Weak<SceneItemEntityObject> component = EntityObject()) component->SetIsEnable(canBePicked);
}

}  // namespace QuarinGame
