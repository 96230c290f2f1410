#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/entities/EntityBase.h"
#include "engine/kernel/MemoryPool.h"
#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// Owns all entities, and keeps freed effects for reuse.
class EntityManager final : public EngineCore::Singleton<EntityManager> {
public:
    // Creates an entity, or reuses a freed effect of that asset, which keeps its id and its model.
    Platform::Weak<EntityBase> AllocEntity(EntityType type, const std::string& assetName = "");
    // Puts an effect into the pool of its asset. Other entities are destroyed, and so are effects if the pool
    // is full or the asset is still loading, which cancels the load.
    void FreeEntity(const Platform::Weak<EntityBase>& entity);
    void DestroyEntity(const Platform::Weak<EntityBase>& entity);
    // Call it when a scene ends. Destroys the entities whose LifeCycle is AUTO, and all pooled effects that
    // have the same asset as one of them.
    void ReleaseEntityManager();
    Platform::Weak<EntityBase> GetEntityByEntityId(const std::string& id) const;

private:
    using Entity = Platform::Ref<EntityBase>;
    using EntityPool = EngineCore::MemoryPool<Entity>;
    static constexpr size_t ENTITY_POOL_SIZE = 100;

    Platform::SceneObject& EntityManagerRoot();
    EntityPool& Pool(const std::string& assetName);
    Entity Remove(const Platform::Weak<EntityBase>& entity);  // from m_entities; null if it isn't there

    std::vector<Entity> m_entities;                  // without pooled effects
    std::map<std::string, EntityPool> m_entityPool;  // by asset name
    Platform::Weak<Platform::SceneObject> m_root;
};

}  // namespace QuarinGame
