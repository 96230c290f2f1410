#pragma once
#include <string>

#include "engine/entities/EntityBase.h"

namespace QuarinGame::EntityFactory {

// Creates an entity of one class.
using Maker = Platform::Ref<EntityBase> (*)(std::string id);

// Throws when no class is registered for the type.
Platform::Ref<EntityBase> CreateEntity(EntityType type);

// Registers the class of an entity type. Use REGISTER_ENTITY.
struct EntityClass {
    EntityClass(EntityType type, Maker make);
};

}  // namespace QuarinGame::EntityFactory

// Sets the class of an entity type. Belongs next to the class, in its source file.
#define REGISTER_ENTITY(Type, Class)                                          \
    static const EntityFactory::EntityClass registered##Class{                \
        EntityType::Type, [](std::string id) -> ::Platform::Ref<EntityBase> { \
            return ::Platform::Make<Class>(std::move(id));                    \
        }};
