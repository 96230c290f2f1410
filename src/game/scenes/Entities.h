#pragma once
#include <memory>
#include <string>

#include "config/data/SceneItemJson.h"
#include "engine/entities/EntityManager.h"
#include "platform/render/BoxCollider.h"

namespace QuarinGame {

// A component on a SceneItemEntity's model, the SceneObject that shows it. Its collider takes the taps.
class SceneItemEntityObject final : public EntityObjectBase {
public:
    explicit SceneItemEntityObject(Platform::SceneObject& model);
    void SetIsEnable(bool isEnable);           // whether taps can hit it
    void SetColliderScale(float scaleFactor);  // multiplies the current size

private:
    Platform::Weak<Platform::BoxCollider> m_entityCollider;
};

// An item or a decoration of a search scene. An ItemInfoJson lists the places for one kind of object, such as
// cups. All entities of this kind share it, in EntityData.
class PlacedEntity : public EntityBase {
public:
    ItemInfoJson* ItemInfo() const {  // null if EntityData isn't set
        auto* info = std::any_cast<std::shared_ptr<ItemInfoJson>>(&EntityData);
        return info ? info->get() : nullptr;
    }

protected:
    using EntityBase::EntityBase;
    // Moves the entity to a random place from the list, and lights it to match this place. Returns false if
    // the list is empty. removePlace removes the place from the list, so that no other entity can get it.
    bool MoveToRandomPlace(bool removePlace);
};

// An item that the player may have to find. Its EntityType is called Scene_Object.
class SceneItemEntity final : public PlacedEntity {
public:
    explicit SceneItemEntity(std::string id) : PlacedEntity(EntityType::Scene_Object, std::move(id)) {}
    // Sets whether taps can hit the item; initially they can't. Also works before the asset has loaded.
    void SetCanBePicked(bool canBePicked);
    Platform::Weak<SceneItemEntityObject> EntityObject() const {
        return static_cast<SceneItemEntityObject*>(m_entityObject.Get());
    }

private:
    void OnLoadedRes(SceneObject& model) override;
    bool m_canBePicked = false;
};

// An object that only fills the scene: the player never has to find it.
class SceneDecorationEntity final : public PlacedEntity {
public:
    explicit SceneDecorationEntity(std::string id)
        : PlacedEntity(EntityType::Scene_Decoration, std::move(id)) {}

private:
    void OnLoadedRes(SceneObject& model) override;
};

}  // namespace QuarinGame
