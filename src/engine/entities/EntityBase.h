#pragma once
#include <any>
#include <array>
#include <string>

#include "events/SafeAction.h"
#include "platform/SceneObject.h"
#include "platform/render/Material.h"

namespace QuarinGame {

// Scene_Object: an item that the player may have to find. A SceneObject is any object in a scene.
enum class EntityType { None, Scene_Object, Scene_Decoration, Effect };
// The names of all values, in their order. The argument only selects the enum.
constexpr std::array<const char*, 4> NamesOf(EntityType) {
    return {"None", "Scene_Object", "Scene_Decoration", "Effect"};
}
enum class EntityLifecycle {
    AUTO,    // destroyed when the scene ends
    MANUAL,  // destroyed by the code that created it
};
// State of an entity's asset. NONE: not requested yet. WAIT: loading.
enum class ResStatus { NONE, OK, ERROR, WAIT, DESTROYED };

// A component on the model of an entity. The model is an instance of the entity's asset, and exists once the
// asset has loaded. It is named after the entity's id, so that the entity of a touched model can be found.
class EntityObjectBase : public Platform::Component {
public:
    // The material of the first renderer, or null. The first call gives the model its own copy, and replaces
    // a general shader such as "UI/Default" by one that applies the scene's light map.
    Platform::Ref<Platform::Material> EntityMat() const;
    void SetLightMap(const Platform::Ref<Platform::Texture>& texture, const Platform::Vec2& offset,
                     const Platform::Vec2& tiling) const;
};

// Something that the game adds to a scene at run time: an item, a decoration or an effect. It can be set up
// before its asset has loaded. Created by EntityManager, which keeps freed effects and their models in a pool
// and reuses them.
class EntityBase : public Platform::Object {
public:
    using SceneObject = Platform::SceneObject;
    using Vec3 = Platform::Vec3;

    const EntityType type;
    const std::string EntityId;  // unique
    std::string AssetName;
    std::any EntityData;  // for items and decorations: shared_ptr<ItemInfoJson>, the places where they can be
    Platform::Ref<Platform::Texture> LightTexture;  // for items and decorations: the scene's light map
    SafeAction<> OnEntityLoaded;                    // only for effects: called when the model is ready
    EntityLifecycle LifeCycle = EntityLifecycle::AUTO;

    void PreloadAsset();  // loads the asset in advance, so that Load() is fast
    void Load();          // asynchronous, except for a reused effect, which has kept its model

    Platform::Weak<EntityObjectBase> EntityObject() const { return m_entityObject; }
    ResStatus AssetLoadStatus() const { return m_assetLoadStatus; }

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
    // Called when the model has loaded or, for a reused effect, by Load(). Must set m_entityObject to the
    // component on the model. Effects then call OnEntityLoaded.
    virtual void OnLoadedRes(SceneObject& model) = 0;

    Platform::Weak<EntityObjectBase> m_entityObject;                  // null until the asset has loaded
    Vec3 m_entityPosition{0}, m_entityRotation{0}, m_entityScale{1};  // rotation: Euler angles in degrees

private:
    friend class EntityManager;

    // Receives the loaded asset, and passes it to OnLoadedRes().
    void OnEntityLoadedResInternel(const std::string& name, const Platform::Ref<Platform::Object>& asset);
    // Called when an effect is put into the pool. Makes its model a child of the inactive poolRoot, and
    // resets everything but the id and the asset.
    void ResetForReuse(SceneObject& poolRoot);
    void Destory();

    ResStatus m_assetLoadStatus = ResStatus::NONE;
    bool m_isHidden = false;  // as last set by SetVisible(), even before the model exists
};

class EffectEntity final : public EntityBase {
public:
    explicit EffectEntity(std::string id) : EntityBase(EntityType::Effect, std::move(id)) {}

private:
    void OnLoadedRes(SceneObject& model) override;
};

}  // namespace QuarinGame
