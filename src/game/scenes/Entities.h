#pragma once
#include <memory>
#include <string>
#include <vector>

#include "config/data/SceneItemJson.h"
#include "engine/kernel/Singleton.h"
#include "events/SafeAction.h"
#include "platform/SceneObject.h"
#include "platform/render/BoxCollider.h"
#include "platform/render/Material.h"

namespace QuarinGame {

enum class EntityType { None, Scene_Object, Scene_Decoration, Effect };
enum class ResStatus { NONE, OK, ERROR, WAIT, DESTROYED };

class EntityBase;

// The object of an entity, once its asset has come. It bears the entity's id as a name, so that a touched
// object leads back to it.
class EntityObjectBase {
public:
    EntityObjectBase(const EntityBase& owner, Platform::SceneObject& object);
    virtual ~EntityObjectBase() = default;
    void Destroy();  // gives it back

    Platform::Weak<Platform::SceneObject> GameObject() const { return m_object; }
    // That of its model, with the shader that it has in a search; none when it has no renderer.
    Platform::Ref<Platform::Material> EntityMat() const;
    void SetLightMap(const Platform::Vec2& offset, const Platform::Vec2& tiling);

private:
    const EntityBase& m_owner;
    Platform::Weak<Platform::SceneObject> m_object;
};
// With a box to be picked by, unless its model has no renderer.
class SceneItemEntityObject final : public EntityObjectBase {
public:
    SceneItemEntityObject(const EntityBase& owner, Platform::SceneObject& object);
    void SetEnable(bool canBePicked);
    void SetColliderScale(float factor);

private:
    Platform::Weak<Platform::BoxCollider> m_entityCollider;
};

// A thing that the game puts into a scene. It is there from the start, and its object comes when its asset
// has loaded.
class EntityBase : public Platform::Object {
public:
    using SceneObject = Platform::SceneObject;
    using Vec3 = Platform::Vec3;

    const EntityType type;
    const std::string EntityId;
    std::string AssetName;
    std::shared_ptr<ItemInfoJson> EntityData;  // where it may lie
    Platform::Ref<Platform::Texture> LightTexture;
    SafeAction<> OnEntityLoaded;

    void PreloadAsset();  // so that loading it takes no time
    void Load();
    void Destory();

    Platform::Weak<SceneObject> EntityObject() const {
        return m_entityObject ? m_entityObject->GameObject() : Platform::Weak<SceneObject>();
    }
    ResStatus AssetLoadStatus() const { return m_loadStatus; }

    // All of these can be set before its object is there.
    Vec3 EntityPosition() const {
        auto object = EntityObject();
        return object ? object->GetTransform()->Position() : m_position;
    }
    void SetEntityPosition(const Vec3& position);
    void SetEntityEulerRotation(const Vec3& degrees);
    void SetEntityScale(const Vec3& scale);
    bool Visible() const { return EntityObject() && EntityObject()->IsActive(); }
    void SetVisible(bool visible);

protected:
    EntityBase(EntityType type, std::string id) : type(type), EntityId(std::move(id)) {}
    virtual void OnLoadedRes(SceneObject& object) = 0;  // makes m_entityObject of it
    // At one of its places, in the light of that place. False when it has none.
    bool PutInPlace(bool keepsPlace);
    std::unique_ptr<EntityObjectBase> m_entityObject;
    Vec3 m_position{0}, m_rotation{0}, m_scale{1};

private:
    void OnAsset(const std::string& name, const Platform::Ref<Platform::Object>& asset);

    ResStatus m_loadStatus = ResStatus::NONE;
    bool m_isHidden = false;
};

// Something to be found.
class SceneItemEntity final : public EntityBase {
public:
    explicit SceneItemEntity(std::string id) : EntityBase(EntityType::Scene_Object, std::move(id)) {}
    void SetCanBePicked(bool canBePicked);  // also before its model is there

private:
    void OnLoadedRes(SceneObject& object) override;
    bool m_canBePicked = false;
};
class SceneDecorationEntity final : public EntityBase {
public:
    explicit SceneDecorationEntity(std::string id)
        : EntityBase(EntityType::Scene_Decoration, std::move(id)) {}

private:
    void OnLoadedRes(SceneObject& object) override;
};
class EffectEntity final : public EntityBase {
public:
    explicit EffectEntity(std::string id) : EntityBase(EntityType::Effect, std::move(id)) {}

private:
    void OnLoadedRes(SceneObject& object) override;
};

// Owns all entities.
class EntityManager final : public EngineCore::Singleton<EntityManager> {
public:
    Platform::Weak<EntityBase> AllocEntity(EntityType type, const std::string& assetName = "");
    void DestroyEntity(const Platform::Weak<EntityBase>& entity);
    void ReleaseEntityManager();  // with the scene they all go
    Platform::Weak<EntityBase> GetEntityByEntityId(const std::string& id) const;

private:
    std::vector<Platform::Ref<EntityBase>> m_entities;
};

}  // namespace QuarinGame
