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

// An entity's object in the scene, which bears its id as a name: so a touched object leads back to it.
class EntityObjectBase : public Platform::Component {
public:
    // That of its model, with the shader that it has in a search; none when it has no renderer.
    Platform::Ref<Platform::Material> EntityMat() const;
    void SetLightMap(const Platform::Ref<Platform::Texture>& texture, const Platform::Vec2& offset,
                     const Platform::Vec2& tiling) const;
};

// Of something to be found.
class SceneItemEntityObject final : public EntityObjectBase {
public:
    explicit SceneItemEntityObject(Platform::SceneObject& model);
    void SetIsEnable(bool isEnable);  // off, no finger finds it
    void SetColliderScale(float scaleFactor);

private:
    Platform::Weak<Platform::BoxCollider> m_entityCollider;
};

// A thing that the game puts into a scene. It is there from the start; its object comes when its asset has
// loaded.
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

    Platform::Weak<EntityObjectBase> EntityObject() const { return m_entityObject; }
    ResStatus AssetLoadStatus() const { return m_assetLoadStatus; }

    // All of these can be set before its object is there.
    Vec3 EntityPosition() const {
        return m_entityObject ? m_entityObject->GetTransform()->Position() : m_entityPosition;
    }
    void SetEntityPosition(const Vec3& position);
    void SetEntityEulerRotation(const Vec3& degrees);
    void SetEntityScale(const Vec3& scale);
    bool Visible() const { return m_entityObject && m_entityObject->Owner()->IsActive(); }
    void SetVisible(bool visible);

protected:
    EntityBase(EntityType type, std::string id) : type(type), EntityId(std::move(id)) {}
    virtual void OnLoadedRes(SceneObject& model) = 0;  // builds its object
    // At one of its places, in the light of that place. False when it has none.
    bool PutInPlace(bool keepsPlace);

    Platform::Weak<EntityObjectBase> m_entityObject;
    Vec3 m_entityPosition{0}, m_entityRotation{0}, m_entityScale{1};

private:
    void OnEntityLoadedResInternel(const std::string& name, const Platform::Ref<Platform::Object>& asset);

    ResStatus m_assetLoadStatus = ResStatus::NONE;
    bool m_isHidden = false;
};

// Something to be found.
class SceneItemEntity final : public EntityBase {
public:
    explicit SceneItemEntity(std::string id) : EntityBase(EntityType::Scene_Object, std::move(id)) {}
    void SetCanBePicked(bool canBePicked);  // also before its model is there
    Platform::Weak<SceneItemEntityObject> EntityObject() const {
        return static_cast<SceneItemEntityObject*>(m_entityObject.Get());
    }

private:
    void OnLoadedRes(SceneObject& model) override;
    bool m_canBePicked = false;
};
class SceneDecorationEntity final : public EntityBase {
public:
    explicit SceneDecorationEntity(std::string id)
        : EntityBase(EntityType::Scene_Decoration, std::move(id)) {}

private:
    void OnLoadedRes(SceneObject& model) override;
};
class EffectEntity final : public EntityBase {
public:
    explicit EffectEntity(std::string id) : EntityBase(EntityType::Effect, std::move(id)) {}

private:
    void OnLoadedRes(SceneObject& model) override;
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
