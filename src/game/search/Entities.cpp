#include "game/search/Entities.h"

#include <algorithm>

#include "client/Above.h"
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
    if (AssetName.empty()) return;
    m_preloadStatus = ResStatus::WAIT;
    ResourceEvent::PreloadAssetEvent(AssetName, Bind(this, [this](bool loaded) {
                                         m_preloadStatus = loaded ? ResStatus::OK : ResStatus::ERROR;
                                     }));
}

void EntityBase::Load() {
    if (m_object) return OnBuilt();
    if (AssetName.empty()) return;
    m_loadStatus = ResStatus::WAIT;
    m_isInterrupted = false;
    ResourceEvent::GetAssetEvent(AssetName, Bind<&EntityBase::OnAsset>(this),
                                 EngineCore::LoadPriority::Default);
}
void EntityBase::InterruptLoadEntity() { m_isInterrupted = m_loadStatus == ResStatus::WAIT; }

void EntityBase::OnAsset(const std::string& name, const Ref<Object>& asset) {
    auto* object = dynamic_cast<SceneObject*>(asset.Get());
    m_loadStatus = object ? ResStatus::OK : ResStatus::ERROR;
    if (!object) return Log::Error("asset :", name, " not found");
    if (std::exchange(m_isInterrupted, false)) return ResourceEvent::ReleaseAssetEvent(name, asset);
    m_object = object;
    object->SetName(EntityId);
    OnBuilt();
}

void EntityBase::Destory() {
    if (m_object) ResourceEvent::ReleaseAndRemoveAssetEvent(AssetName, Ref<Object>(m_object.Get()));
    m_object = nullptr;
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
    if (m_object) m_object->GetTransform()->SetLocalScale(scale);
}
void EntityBase::SetVisible(bool visible) {
    if (m_object) m_object->SetActive(visible);
}

// Models come with plain shaders; in a search they lie in the scene's light.
static std::string ShaderInSearch(const std::string& shader) {
    static const std::map<std::string, std::string> instead{
        {"Basic Shaders/Mobile/Diffuse", "Quarin/Exhibit/Diffuse"},
        {"UI/Default", "Quarin/Exhibit/Alpha"},  // there before any bundle is
        {"Basic Shaders/Transparent/Diffuse", "Quarin/Exhibit/Alpha"},
        {"Basic Shaders/Diffuse", "Quarin/Exhibit/Diffuse"},
        {"Basic Shaders/Transparent/Cutout/Diffuse", "Quarin/Exhibit/Cutoff"}};
    auto found = instead.find(shader);
    return found == instead.end() ? "" : found->second;
}

bool EntityBase::PutInPlace(bool keepsPlace) {
    auto place = EntityData ? EntityData->TakePlace(keepsPlace) : std::nullopt;
    if (!place) return false;
    SetEntityPosition(place->pos);
    SetEntityScale(place->scale);
    SetEntityEulerRotation(place->rotate);
    auto renderer = m_object->GetBelow<Renderer>();
    auto material = renderer ? renderer->OwnMaterial() : Ref<Material>();
    if (!material) {
        Log::Error("entity lightmap error");
        return true;
    }
    auto shader = material->GetShader() ? ShaderInSearch(material->GetShader()->name) : "";
    if (!shader.empty())
        if (auto found = ShaderEvent::GetShaderByName(shader)) material->SetShader(found);
    material->SetTexture("_LightTex", LightTexture);
    material->SetTextureOffset("_LightTex", place->offset);
    material->SetTextureTiling("_LightTex", place->tiling);
    return true;
}

void EffectEntity::OnBuilt() {
    SetEntityPosition(m_position);
    SetEntityEulerRotation(m_rotation);
    OnEntityLoaded();
}

void SceneItemEntity::OnBuilt() {
    auto object = EntityObject();
    object->SetLayerOfAll(Layers::sceneTarget);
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

EntityManager& EntityManager::Instance() {
    static EntityManager manager;
    return manager;
}
void EntityManager::InitEntityManager() { EntityManagerRoot = SceneObject::Create("EntityManager"); }

static Ref<EntityBase> MakeEntity(EntityType type) {
    std::string id = "_xxxxxxxx-xxxx-4xxx-axxx-xxxxxxxxxxxx";
    for (char& letter : id)
        if (letter == 'x') letter = "0123456789abcdef"[Random::Integer(0, 16)];
    switch (type) {
        case EntityType::Scene_Object:
            return Make<SceneItemEntity>("Scene_Object" + id);
        case EntityType::Scene_Decoration:
            return Make<SceneDecorationEntity>("Scene_Decoration" + id);
        case EntityType::Effect:
            return Make<EffectEntity>("Effect" + id);
        default:
            ASSERT(false);
            return {};
    }
}

constexpr size_t ENTITY_POOL_SIZE = 100;

Weak<EntityBase> EntityManager::AllocEntity(EntityType type, const std::string& assetName) {
    if (auto pool = m_entityPool.find(assetName); pool != m_entityPool.end())
        while (pool->second.Count() > 0)
            if (auto parked = pool->second.Alloc()) {
                parked->m_isFromPool = true;
                parked->m_isParked = false;
                return parked;
            }
    auto entity = MakeEntity(type);
    entity->AssetName = assetName;
    m_entities.push_back(entity);
    return entity;
}

void EntityManager::FreeEntity(const Weak<EntityBase>& entity) {
    auto& pool = m_entityPool.try_emplace(entity->AssetName, ENTITY_POOL_SIZE).first->second;
    if (!entity->m_object || !pool.Free(entity)) return DestroyEntity(entity);
    entity->SetVisible(false);
    entity->m_isParked = true;
    if (EntityManagerRoot) entity->m_object->SetParent(EntityManagerRoot.Get());
}

void EntityManager::DestroyEntity(const Weak<EntityBase>& entity) {
    if (!entity) return;
    Ref<EntityBase> last = entity;
    std::erase_if(m_entities, [&](auto& other) { return other.Raw() == last.Raw(); });
    last->Destory();
}

void EntityManager::ReleaseEntityManager() {
    for (auto& entity : std::vector(m_entities)) {
        if (entity->LifeCycle != EntityLifecycle::AUTO) continue;
        m_entityPool.erase(entity->AssetName);
        DestroyEntity(entity);
    }
    ResourceEvent::TryGCCacheEvent();
}

std::vector<Weak<EntityBase>> EntityManager::GetEntityListByEntityType(EntityType type) const {
    std::vector<Weak<EntityBase>> found;
    for (auto& entity : m_entities)
        if (entity->type == type) found.emplace_back(entity);
    return found;
}
Weak<EntityBase> EntityManager::GetEntityByEntityId(const std::string& id) const {
    for (auto& entity : m_entities)
        if (entity->EntityId == id) return entity;
    return {};
}

static const AtStart serve([] { EntityManager::Instance().InitEntityManager(); });

}  // namespace QuarinGame
