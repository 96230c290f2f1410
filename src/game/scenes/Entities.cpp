#include "game/scenes/Entities.h"

#include "config/tables/SceneTables.h"
#include "engine/entities/EntityFactory.h"
#include "engine/kernel/GameObjectUtil.h"
#include "platform/Log.h"
#include "platform/render/Renderer.h"

namespace QuarinGame {

using namespace Platform;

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

bool PlacedEntity::MoveToRandomPlace(bool reserve) {
    auto* info = ItemInfo();  // the places that this scene has for this kind of object
    auto place = info ? info->PickPlace(reserve) : std::nullopt;  // A reserved place isn't picked again.
    if (!place) return false;
    SetEntityPosition(place->pos);
    SetEntityScale(place->scale);
    SetEntityEulerRotation(place->rotate);
    // Objects with a smaller z are in front. Without this order, the distance from the camera would decide,
    // and overlapping objects could swap while the camera turns.
    if (auto renderer = m_entityObject->Owner()->GetBelow<Renderer>())
        renderer->sortingOrder = static_cast<int>(-place->pos.z * 10000);
    // LightTexture is the light map of the whole scene. The offset and tiling select the part for this place.
    m_entityObject->SetLightMap(LightTexture, place->offset, place->tiling);
    return true;
}

void SceneDecorationEntity::OnLoadedRes(SceneObject& model) {
    m_entityObject = model.Add<EntityObjectBase>();
    MoveToRandomPlace(/*reserve=*/false);  // Several decorations of a kind may share a place.
}
REGISTER_ENTITY(Scene_Decoration, SceneDecorationEntity)

void SceneItemEntity::OnLoadedRes(SceneObject& model) {
    auto component = Make<SceneItemEntityObject>(model);
    model.Add(component);
    m_entityObject = component;
    component->SetIsEnable(m_canBePicked);
    auto* info = ItemInfo();
    auto id = info ? info->itemID : 0;
    if (!MoveToRandomPlace(/*reserve=*/true))
        DebugUtil::LogError("SceneItem no position data, ItemName:", info ? info->itemName : "",
                            " , ItemID:", id);
    auto* exhibit = Confexhibit::Get(id);  // the table row for this kind of item, such as "cup"
    if (!exhibit) return DebugUtil::LogError("no item :", id, "in exhibit ");
    component->SetColliderScale(exhibit->colliderScale);
}
REGISTER_ENTITY(Scene_Object, SceneItemEntity)
void SceneItemEntity::SetCanBePicked(bool canBePicked) {
    m_canBePicked = canBePicked;
    if (Weak<SceneItemEntityObject> component = EntityObject()) component->SetIsEnable(canBePicked);
}

}  // namespace QuarinGame
