#include "platform/Component.h"

#include <unordered_map>

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/SceneObject.h"

namespace Platform {

Component::Component() = default;

Weak<Transform> Component::GetTransform() const { return m_owner->GetTransform(); }
Weak<RectTransform> Component::GetRect() const { return m_owner->GetRect(); }

void Component::SetEnabled(bool enabled) {
    if (m_enabled == enabled) return;
    m_enabled = enabled;
    if (!m_owner || !m_owner->IsActive()) return;
    if (enabled)
        m_owner->Activate(*this);
    else
        m_owner->Deactivate(*this);
}

// A routine is a function that FrameLoop runs in each frame for a component, until this flag is false.
void Routine::Cancel() {
    if (auto isRunning = m_isRunning.lock()) *isRunning = false;
}

namespace {
// The classes that REGISTER_COMPONENT has registered.
struct ClassIndex {
    std::vector<const ComponentClass*> all;
    std::unordered_map<std::string_view, const ComponentClass*> byName;
    std::unordered_map<std::type_index, const ComponentClass*> byType;
};
ClassIndex& Index() {
    // Classes in other files register before main() runs. A local variable is ready at the first use, a
    // global one might not be.
    static ClassIndex index;
    return index;
}
const ComponentClass* FindOrNull(const auto& map, const auto& key) {
    auto found = map.find(key);
    return found == map.end() ? nullptr : found->second;
}
}  // namespace

ComponentClass::ComponentClass(const char* n, std::type_index t, Maker m) : name(n), type(t), make(m) {
    Index().all.push_back(this);
    Index().byName[name] = this;
    Index().byType[type] = this;
}
const ComponentClass* ComponentClass::Find(std::string_view name) { return FindOrNull(Index().byName, name); }
const ComponentClass* ComponentClass::Of(const Component& c) {
    return FindOrNull(Index().byType, std::type_index(typeid(c)));
}
const std::vector<const ComponentClass*>& ComponentClass::All() { return Index().all; }

}  // namespace Platform
