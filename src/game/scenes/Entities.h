#pragma once
#include <memory>
#include <string>

#include "config/data/SceneItemJson.h"
#include "engine/entities/EntityManager.h"
#include "platform/render/BoxCollider.h"

namespace QuarinGame {

// The object of an item that can be found.
class SceneItemEntityObject final : public EntityObjectBase {
public:
    explicit SceneItemEntityObject(Platform::SceneObject& model);
    void SetIsEnable(bool isEnable);  // whether taps can hit it
    void SetColliderScale(float scaleFactor);

private:
    Platform::Weak<Platform::BoxCollider> m_entityCollider;
};

// An entity that stands at one of the possible positions of its exhibit. These are in the ItemInfoJson, which
// all entities of the exhibit share as their EntityData.
class PlacedEntity : public EntityBase {
public:
    ItemInfoJson* ItemInfo() const {
        auto* info = std::any_cast<std::shared_ptr<ItemInfoJson>>(&EntityData);
        return info ? info->get() : nullptr;
    }

protected:
    using EntityBase::EntityBase;
    // Moves the entity to a random free position and applies the scene's light there. False if no position is
    // left. If isExclusive is true, no later entity of this exhibit gets the same position.
    bool TakePosition(bool isExclusive);
};

// An item that can be found.
class SceneItemEntity final : public PlacedEntity {
public:
    explicit SceneItemEntity(std::string id) : PlacedEntity(EntityType::Scene_Object, std::move(id)) {}
    void SetCanBePicked(bool canBePicked);  // also works before the asset has loaded
    Platform::Weak<SceneItemEntityObject> EntityObject() const {
        return static_cast<SceneItemEntityObject*>(m_entityObject.Get());
    }

private:
    void OnLoadedRes(SceneObject& model) override;
    bool m_canBePicked = false;
};

class SceneDecorationEntity final : public PlacedEntity {
public:
    explicit SceneDecorationEntity(std::string id)
        : PlacedEntity(EntityType::Scene_Decoration, std::move(id)) {}

private:
    void OnLoadedRes(SceneObject& model) override;
};

}  // namespace QuarinGame
