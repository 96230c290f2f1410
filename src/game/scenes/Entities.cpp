#include "game/scenes/Entities.h"

#include <algorithm>

#include "config/tables/SceneTables.h"
#include "engine/kernel/LoadPriority.h"
#include "events/ResourceEvent.h"
#include "events/ShaderEvent.h"
#include "platform/Log.h"
#include "platform/render/Renderer.h"
#include "platform/system/Random.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore::EngineCoreEvents;

void EntityBase::PreloadAsset() {
    if (!AssetName.empty()) ResourceEvent::PreloadAssetEvent(AssetName, {});
}

void EntityBase::Load() {
    if (AssetName.empty()) return;
    m_loadStatus = ResStatus::WAIT;
    ResourceEvent::GetAssetEvent(AssetName, Bind<&EntityBase::OnAsset>(this),
                                 EngineCore::LoadPriority::Default);
}

void EntityBase::OnAsset(const std::string& name, const Ref<Object>& asset) {
    auto* object = dynamic_cast<SceneObject*>(asset.Get());
    m_loadStatus = object ? ResStatus::OK : ResStatus::ERROR;
    if (!object) return Log::Error("asset :", name, " not found");
    if (m_isHidden) object->SetActive(false);
    OnLoadedRes(*object);
}

void EntityBase::Destory() {
    if (m_entityObject) m_entityObject->Destroy();
    m_entityObject = nullptr;
    m_loadStatus = ResStatus::DESTROYED;
    Retire();
}

void EntityBase::SetEntityPosition(const Vec3& position) {
    m_position = position;
    if (auto object = EntityObject()) object->GetTransform()->SetPosition(position);
}
void EntityBase::SetEntityEulerRotation(const Vec3& degrees) {
    m_rotation = degrees;
    if (auto object = EntityObject()) object->GetTransform()->SetEuler(degrees);
}
void EntityBase::SetEntityScale(const Vec3& scale) {
    m_scale = scale;
    if (auto object = EntityObject()) object->GetTransform()->SetLocalScale(scale);
}
void EntityBase::SetVisible(bool visible) {
    m_isHidden = !visible;
    if (auto object = EntityObject()) object->SetActive(visible);
}

// Models come with plain shaders; in a search they lie in the scene's light.
static std::string GetEntityShader(const std::string& shader) {
    static const std::map<std::string, std::string> instead{
        {"Basic Shaders/Mobile/Diffuse", "Quarin/Exhibit/Diffuse"},
        {"UI/Default", "Quarin/Exhibit/Alpha"},  // there before any bundle is
        {"Basic Shaders/Transparent/Diffuse", "Quarin/Exhibit/Alpha"},
        {"Basic Shaders/Diffuse", "Quarin/Exhibit/Diffuse"},
        {"Basic Shaders/Transparent/Cutout/Diffuse", "Quarin/Exhibit/Cutoff"}};
    auto found = instead.find(shader);
    return found == instead.end() ? "" : found->second;
}

EntityObjectBase::EntityObjectBase(const EntityBase& owner, SceneObject& object)
    : m_owner(owner), m_object(&object) {
    object.SetName(owner.EntityId);
}
void EntityObjectBase::Destroy() {
    if (m_object) ResourceEvent::ReleaseAndRemoveAssetEvent(m_owner.AssetName, Ref<Object>(m_object.Get()));
}
Ref<Material> EntityObjectBase::EntityMat() const {
    auto renderer = m_object->GetBelow<Renderer>();
    auto material = renderer ? renderer->OwnMaterial() : Ref<Material>();
    auto shader = material && material->GetShader() ? GetEntityShader(material->GetShader()->name) : "";
    if (!shader.empty())
        if (auto found = ShaderEvent::GetShaderByName(shader)) material->SetShader(found);
    return material;
}
void EntityObjectBase::SetLightMap(const Vec2& offset, const Vec2& tiling) {
    auto material = EntityMat();
    if (!material) return Log::Error("entity lightmap error");
    material->SetTexture("_LightTex", m_owner.LightTexture);
    material->SetTextureOffset("_LightTex", offset);
    material->SetTextureTiling("_LightTex", tiling);
}

bool EntityBase::PutInPlace(bool keepsPlace) {
    auto place = EntityData ? EntityData->TakePlace(keepsPlace) : std::nullopt;
    if (!place) return false;
    SetEntityPosition(place->pos);
    SetEntityScale(place->scale);
    SetEntityEulerRotation(place->rotate);
    // What lies on something else stays there while the camera turns.
    if (auto renderer = EntityObject()->GetBelow<Renderer>())
        renderer->sortingOrder = static_cast<int>(-place->pos.z * 10000);
    m_entityObject->SetLightMap(place->offset, place->tiling);
    return true;
}

void EffectEntity::OnLoadedRes(SceneObject& object) {
    m_entityObject = std::make_unique<EntityObjectBase>(*this, object);
    SetEntityPosition(m_position);
    SetEntityEulerRotation(m_rotation);
    SetEntityScale(m_scale);
    OnEntityLoaded();
}
void SceneDecorationEntity::OnLoadedRes(SceneObject& object) {
    m_entityObject = std::make_unique<EntityObjectBase>(*this, object);
    PutInPlace(false);
}

SceneItemEntityObject::SceneItemEntityObject(const EntityBase& owner, SceneObject& object)
    : EntityObjectBase(owner, object) {
    object.SetLayerOfAll(LayerDefine::SceneTargetObjectLayer);
    if (auto renderer = object.GetBelow<Renderer>())
        m_entityCollider = renderer->Owner()->GetOrAdd<BoxCollider>();
    SetEnable(false);
}
void SceneItemEntityObject::SetEnable(bool canBePicked) {
    if (m_entityCollider) m_entityCollider->SetEnabled(canBePicked);
}
void SceneItemEntityObject::SetColliderScale(float factor) {
    if (m_entityCollider) m_entityCollider->size *= factor;
}

void SceneItemEntity::OnLoadedRes(SceneObject& object) {
    m_entityObject = std::make_unique<SceneItemEntityObject>(*this, object);
    SetCanBePicked(m_canBePicked);
    auto id = EntityData ? EntityData->itemID : 0;
    if (!PutInPlace(true))
        Log::Error("SceneItem no position data, ItemName:", EntityData ? EntityData->itemName : "",
                   " , ItemID:", id);
    if (auto* exhibit = Confexhibit::Get(id))
        static_cast<SceneItemEntityObject&>(*m_entityObject).SetColliderScale(exhibit->colliderScale);
    else
        Log::Error("no item :", id, "in exhibit ");
}
void SceneItemEntity::SetCanBePicked(bool canBePicked) {
    m_canBePicked = canBePicked;
    if (m_entityObject) static_cast<SceneItemEntityObject&>(*m_entityObject).SetEnable(canBePicked);
}

namespace EntityFactory {

static std::string AssignEntityId(const char* type) {
    std::string id = Join(type, "_xxxxxxxx-xxxx-4xxx-axxx-xxxxxxxxxxxx");
    for (char& letter : id)
        if (letter == 'x') letter = "0123456789abcdef"[Random::Integer(0, 16)];
    return id;
}
static Ref<EntityBase> CreateEntity(EntityType type) {
    switch (type) {
        case EntityType::Scene_Object:
            return Make<SceneItemEntity>(AssignEntityId("Scene_Object"));
        case EntityType::Scene_Decoration:
            return Make<SceneDecorationEntity>(AssignEntityId("Scene_Decoration"));
        case EntityType::Effect:
            return Make<EffectEntity>(AssignEntityId("Effect"));
        default:
            ASSERT(false);
            return {};
    }
}

}  // namespace EntityFactory

Weak<EntityBase> EntityManager::AllocEntity(EntityType type, const std::string& assetName) {
    auto entity = m_entities.emplace_back(EntityFactory::CreateEntity(type));
    entity->AssetName = assetName;
    return entity;
}

void EntityManager::DestroyEntity(const Weak<EntityBase>& entity) {
    if (!entity) return;
    Ref<EntityBase> last = entity;
    std::erase_if(m_entities, [&](auto& other) { return other.Raw() == last.Raw(); });
    last->Destory();
}

void EntityManager::ReleaseEntityManager() {
    for (auto& entity : std::exchange(m_entities, {})) entity->Destory();
    ResourceEvent::TryGCCacheEvent();
}

Weak<EntityBase> EntityManager::GetEntityByEntityId(const std::string& id) const {
    for (auto& entity : m_entities)
        if (entity->EntityId == id) return entity;
    return {};
}

}  // namespace QuarinGame
