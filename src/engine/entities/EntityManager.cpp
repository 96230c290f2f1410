#include "engine/entities/EntityManager.h"

#include <algorithm>

#include "engine/entities/EntityFactory.h"
#include "events/ResourceEvent.h"
#include "platform/Scene.h"

namespace QuarinGame {

using namespace Platform;

// The parent of pooled objects. It outlives all scenes.
SceneObject& EntityManager::EntityManagerRoot() {
    if (!m_root) {
        m_root = SceneObject::Create("EntityManager");
        m_root->SetActive(false);
        Scenes::Keep(*m_root);
    }
    return *m_root;
}

EntityManager::EntityPool& EntityManager::Pool(const std::string& assetName) {
    return m_entityPool.try_emplace(assetName, ENTITY_POOL_SIZE).first->second;
}

Weak<EntityBase> EntityManager::AllocEntity(EntityType type, const std::string& assetName) {
    Entity entity;
    if (type == EntityType::Effect) entity = Pool(assetName).Alloc();  // null if the pool is empty
    if (!entity) {
        entity = EntityFactory::CreateEntity(type);
        entity->AssetName = assetName;
    }
    m_entities.push_back(entity);
    return entity;
}

EntityManager::Entity EntityManager::Remove(const Weak<EntityBase>& entity) {
    auto found = std::find(m_entities.begin(), m_entities.end(), entity);
    if (!entity || found == m_entities.end()) return {};
    Entity removed = *found;
    m_entities.erase(found);
    return removed;
}

void EntityManager::FreeEntity(const Weak<EntityBase>& entity) {
    auto freed = Remove(entity);
    if (!freed) return;
    // Free() puts the effect into the pool, or returns false if the pool is full.
    if (freed->type == EntityType::Effect && freed->EntityObject() && Pool(freed->AssetName).Free(freed))
        freed->ResetForReuse(EntityManagerRoot());
    else
        freed->Destory();
}

void EntityManager::DestroyEntity(const Weak<EntityBase>& entity) {
    if (auto removed = Remove(entity)) removed->Destory();
}

// Called when a scene ends. Destroys its entities, except those that their owners destroy (MANUAL).
void EntityManager::ReleaseEntityManager() {
    for (auto& entity : std::vector(m_entities)) {  // a copy, since DestroyEntity() changes the list
        if (entity->LifeCycle != EntityLifecycle::AUTO) continue;
        DestroyEntity(entity);
        // Also destroys the pooled effects with this asset. Pooled effects with other assets stay, since
        // windows reuse them in the next scene.
        if (auto pool = m_entityPool.extract(entity->AssetName))
            while (auto pooled = pool.mapped().Alloc()) pooled->Destory();
    }
    EngineCore::EngineCoreEvents::ResourceEvent::TryGCCacheEvent();  // frees unused assets
}

Weak<EntityBase> EntityManager::GetEntityByEntityId(const std::string& id) const {
    for (auto& entity : m_entities)
        if (entity->EntityId == id) return entity;
    return {};
}

}  // namespace QuarinGame
