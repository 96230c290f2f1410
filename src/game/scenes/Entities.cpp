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
    m_object = dynamic_cast<SceneObject*>(asset.Get());
    m_loadStatus = m_object ? ResStatus::OK : ResStatus::ERROR;
    if (!m_object) return Log::Error("asset :", name, " not found");
    m_object->SetName(EntityId);
    if (m_isHidden) m_object->SetActive(false);
    OnLoadedRes();
}

void EntityBase::Destory() {
    if (m_object) ResourceEvent::ReleaseAndRemoveAssetEvent(AssetName, Ref<Object>(m_object.Get()));
    m_object = nullptr;
    m_loadStatus = ResStatus::DESTROYED;
    Retire();
}

void EntityBase::SetEntityPosition(const Vec3& position) {
    m_position = position;
    if (m_object) m_object->GetTransform()->SetPosition(position);
}
void EntityBase::SetEntityEulerRotation(const Vec3& degrees) {
    m_rotation = degrees;
    if (m_object) m_object->GetTransform()->SetEuler(degrees);
}
void EntityBase::SetEntityScale(const Vec3& scale) {
    m_scale = scale;
    if (m_object) m_object->GetTransform()->SetLocalScale(scale);
}
void EntityBase::SetVisible(bool visible) {
    m_isHidden = !visible;
    if (m_object) m_object->SetActive(visible);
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

Ref<Material> EntityBase::EntityMat() const {
    auto renderer = m_object->GetBelow<Renderer>();
    auto material = renderer ? renderer->OwnMaterial() : Ref<Material>();
    auto shader = material && material->GetShader() ? GetEntityShader(material->GetShader()->name) : "";
    if (!shader.empty())
        if (auto found = ShaderEvent::GetShaderByName(shader)) material->SetShader(found);
    return material;
}
void EntityBase::SetLightMap(const Vec2& offset, const Vec2& tiling) {
    auto material = EntityMat();
    if (!material) return Log::Error("entity lightmap error");
    material->SetTexture("_LightTex", LightTexture);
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
    if (auto renderer = m_object->GetBelow<Renderer>())
        renderer->sortingOrder = static_cast<int>(-place->pos.z * 10000);
    SetLightMap(place->offset, place->tiling);
    return true;
}

void EffectEntity::OnLoadedRes() {
    SetEntityPosition(m_position);
    SetEntityEulerRotation(m_rotation);
    SetEntityScale(m_scale);
    OnEntityLoaded();
}

void SceneItemEntity::OnLoadedRes() {
    auto object = EntityObject();
    object->SetLayerOfAll(LayerDefine::SceneTargetObjectLayer);
    if (auto renderer = object->GetBelow<Renderer>()) {
        m_entityCollider = renderer->Owner()->GetOrAdd<BoxCollider>();
        m_entityCollider->SetEnabled(m_canBePicked);
    }
    auto id = EntityData ? EntityData->itemID : 0;
    if (!PutInPlace(true))
        Log::Error("SceneItem no position data, ItemName:", EntityData ? EntityData->itemName : "",
                   " , ItemID:", id);
    auto* exhibit = Confexhibit::Get(id);
    if (!exhibit)
        Log::Error("no item :", id, "in exhibit ");
    else if (m_entityCollider)
        m_entityCollider->size *= exhibit->colliderScale;
}
void SceneItemEntity::SetCanBePicked(bool canBePicked) {
    m_canBePicked = canBePicked;
    if (m_entityCollider) m_entityCollider->SetEnabled(canBePicked);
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
