#include "engine/entities/EntityManager.h"

#include "engine/entities/EntityFactory.h"
#include "events/ResourceEvent.h"

namespace QuarinGame {

using namespace Platform;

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
    EngineCore::EngineCoreEvents::ResourceEvent::TryGCCacheEvent();
}

Weak<EntityBase> EntityManager::GetEntityByEntityId(const std::string& id) const {
    for (auto& entity : m_entities)
        if (entity->EntityId == id) return entity;
    return {};
}

}  // namespace QuarinGame
