#pragma once
#include <string>
#include <vector>

#include "engine/entities/EntityBase.h"
#include "engine/kernel/Singleton.h"

namespace QuarinGame {

// Owns all entities.
class EntityManager final : public EngineCore::Singleton<EntityManager> {
public:
    Platform::Weak<EntityBase> AllocEntity(EntityType type, const std::string& assetName = "");
    void DestroyEntity(const Platform::Weak<EntityBase>& entity);
    void ReleaseEntityManager();  // destroys all entities; call it when a scene ends
    Platform::Weak<EntityBase> GetEntityByEntityId(const std::string& id) const;

private:
    std::vector<Platform::Ref<EntityBase>> m_entities;
};

}  // namespace QuarinGame
