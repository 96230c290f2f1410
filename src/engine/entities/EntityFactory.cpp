#include "engine/entities/EntityFactory.h"

#include <map>
#include <stdexcept>

#include "platform/Log.h"
#include "platform/system/Random.h"

namespace QuarinGame::EntityFactory {

using namespace Platform;

static std::map<EntityType, Maker>& EntityClasses() {
    static std::map<EntityType, Maker> classes;
    return classes;
}
EntityClass::EntityClass(EntityType type, Maker make) { EntityClasses()[type] = make; }

// The type name and a random UUID.
static std::string AssignEntityId(const char* type) {
    std::string id = Join(type, "_xxxxxxxx-xxxx-4xxx-axxx-xxxxxxxxxxxx");
    for (char& letter : id)
        if (letter == 'x') letter = "0123456789abcdef"[Random::Integer(0, 16)];
    return id;
}

Ref<EntityBase> CreateEntity(EntityType type) {
    auto* name = NamesOf(type)[static_cast<size_t>(type)];
    auto found = EntityClasses().find(type);
    if (found == EntityClasses().end())
        throw std::runtime_error(Join("no class is registered for entities of type ", name));
    return found->second(AssignEntityId(name));
}

}  // namespace QuarinGame::EntityFactory
