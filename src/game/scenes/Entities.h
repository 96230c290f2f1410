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
    SafeAction<> OnEntityLoaded;

    void PreloadAsset();  // so that loading it takes no time
    void Load();
    void Destory();

    Platform::Weak<SceneObject> EntityObject() const { return m_object; }
    ResStatus AssetLoadStatus() const { return m_loadStatus; }

    // All of these can be set before its object is there.
    Vec3 EntityPosition() const { return m_object ? m_object->GetTransform()->Position() : m_position; }
    void SetEntityPosition(const Vec3& position);
    void SetEntityEulerRotation(const Vec3& degrees);
    void SetEntityScale(const Vec3& scale);
    bool Visible() const { return m_object && m_object->IsActive(); }
    void SetVisible(bool visible);

protected:
    EntityBase(EntityType type, std::string id) : type(type), EntityId(std::move(id)) {}
    virtual void OnLoadedRes() = 0;
    // At one of its places, in the light of that place. False when it has none.
    bool PutInPlace(bool keepsPlace);
    // That of its model, with the shader that it has in a search; none when it has no renderer.
    Platform::Ref<Platform::Material> EntityMat() const;
    void SetLightMap(const Platform::Vec2& offset, const Platform::Vec2& tiling);
    Vec3 m_position{0}, m_rotation{0}, m_scale{1};

private:
    void OnAsset(const std::string& name, const Platform::Ref<Platform::Object>& asset);

    Platform::Weak<SceneObject> m_object;
    ResStatus m_loadStatus = ResStatus::NONE;
    bool m_isHidden = false;
};

// Something to be found.
class SceneItemEntity final : public EntityBase {
public:
    explicit SceneItemEntity(std::string id) : EntityBase(EntityType::Scene_Object, std::move(id)) {}
    void SetCanBePicked(bool canBePicked);  // also before its model is there

private:
    void OnLoadedRes() override;
    bool m_canBePicked = false;
    Platform::Weak<Platform::BoxCollider> m_entityCollider;
};
class SceneDecorationEntity final : public EntityBase {
public:
    explicit SceneDecorationEntity(std::string id)
        : EntityBase(EntityType::Scene_Decoration, std::move(id)) {}

private:
    void OnLoadedRes() override { PutInPlace(false); }
};
class EffectEntity final : public EntityBase {
public:
    explicit EffectEntity(std::string id) : EntityBase(EntityType::Effect, std::move(id)) {}

private:
    void OnLoadedRes() override;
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
