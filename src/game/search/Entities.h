#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "config/data/SceneItemJson.h"
#include "engine/kernel/MemoryPool.h"
#include "events/SafeAction.h"
#include "platform/SceneObject.h"
#include "platform/render/BoxCollider.h"
#include "platform/render/Material.h"

namespace QuarinGame {

enum class EntityType { None, Scene_Object, Scene_Decoration, Effect };
enum class ResStatus { NONE, OK, ERROR, WAIT, DESTROYED };
enum class EntityLifecycle { AUTO, MANUAL };  // goes with the scene; or when its owner lets it go

// A thing that the game puts into a scene. It is there from the start; its object comes when its asset has
// loaded, and bears its id as a name, so that a touched object leads back to it.
class EntityBase : public Platform::Object {
public:
    using SceneObject = Platform::SceneObject;
    using Vec3 = Platform::Vec3;

    const EntityType type;
    const std::string EntityId;
    std::string AssetName;
    std::shared_ptr<ItemInfoJson> EntityData;  // where it may lie
    Platform::Ref<Platform::Texture> LightTexture;
    EntityLifecycle LifeCycle = EntityLifecycle::AUTO;
    SafeAction<> OnEntityLoaded;

    void PreloadAsset();
    void Load();                 // at once for one that was used before
    void InterruptLoadEntity();  // what arrives is given back
    void Destory();

    Platform::Weak<SceneObject> EntityObject() const { return m_object; }
    ResStatus AssetLoadStatus() const { return m_loadStatus; }
    ResStatus PreloadStatus() const { return m_preloadStatus; }
    bool IsFromPool() const { return m_isFromPool; }
    bool IsWaitingForReuse() const { return m_isParked; }

    Vec3 EntityPosition() const { return m_object ? m_object->GetTransform()->Position() : m_position; }
    void SetEntityPosition(const Vec3& position);
    void SetEntityEulerRotation(const Vec3& degrees);
    void SetEntityScale(const Vec3& scale);
    bool Visible() const { return m_object && m_object->IsActive(); }
    void SetVisible(bool visible);

protected:
    friend class EntityManager;
    EntityBase(EntityType type, std::string id) : type(type), EntityId(std::move(id)) {}
    virtual void OnBuilt() = 0;
    // At one of its places, in the light of that place. False when it has none.
    bool PutInPlace(bool keepsPlace);
    Vec3 m_position{0}, m_rotation{0};

private:
    void OnAsset(const std::string& name, const Platform::Ref<Platform::Object>& asset);

    Platform::Weak<SceneObject> m_object;
    ResStatus m_loadStatus = ResStatus::NONE, m_preloadStatus = ResStatus::NONE;
    bool m_isFromPool = false, m_isParked = false, m_isInterrupted = false;
};

// Something to be found.
class SceneItemEntity final : public EntityBase {
public:
    explicit SceneItemEntity(std::string id) : EntityBase(EntityType::Scene_Object, std::move(id)) {}
    void SetCanBePicked(bool canBePicked);  // also before its model is there

private:
    void OnBuilt() override;
    bool m_canBePicked = false;
    Platform::Weak<Platform::BoxCollider> m_entityCollider;
};
class SceneDecorationEntity final : public EntityBase {
public:
    explicit SceneDecorationEntity(std::string id)
        : EntityBase(EntityType::Scene_Decoration, std::move(id)) {}

private:
    void OnBuilt() override { PutInPlace(false); }
};
class EffectEntity final : public EntityBase {
public:
    explicit EffectEntity(std::string id) : EntityBase(EntityType::Effect, std::move(id)) {}

private:
    void OnBuilt() override;
};

// Knows all entities, and keeps those that can be used again.
class EntityManager {
public:
    using Entity = Platform::Ref<EntityBase>;
    static EntityManager& Instance();

    void InitEntityManager();  // once
    // A parked one of that asset, or a new one.
    Platform::Weak<EntityBase> AllocEntity(EntityType type, const std::string& assetName = "");
    void FreeEntity(const Platform::Weak<EntityBase>& entity);  // hides it until somebody needs one like it
    void DestroyEntity(const Platform::Weak<EntityBase>& entity);
    void ReleaseEntityManager();  // all that belong to the scene

    std::vector<Platform::Weak<EntityBase>> GetEntityListByEntityType(EntityType type) const;
    Platform::Weak<EntityBase> GetEntityByEntityId(const std::string& id) const;

private:
    std::vector<Entity> m_entities;
    std::map<std::string, EngineCore::MemoryPool<Platform::Weak<EntityBase>>> m_entityPool;  // by asset
    Platform::Weak<Platform::SceneObject> EntityManagerRoot;
};

}  // namespace QuarinGame
