#include "platform/SceneObject.h"

#include <algorithm>
#include <unordered_map>

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"

namespace Platform {

int LayerDefine::Number(std::string_view name) {
    static const std::unordered_map<std::string_view, int> numbers{{"Default", standard},
                                                                   {"IgnoreRaycast", ignoreRaycast},
                                                                   {"UI", UIShowLayer},
                                                                   {"NoDrawUI", UIHideLayer},
                                                                   {"World3DUI", world3DUI},
                                                                   {"SceneTarget", SceneTargetObjectLayer},
                                                                   {"DrawingBoard", SceneDrawingBoardLayer},
                                                                   {"CameraTrigger", SceneCameraTrigger}};
    auto found = numbers.find(name);
    return found == numbers.end() ? -1 : found->second;
}

SceneObject::SceneObject(std::string name, bool hasRect) : m_name(std::move(name)) {
    m_transform = hasRect ? Ref<Transform>(Make<RectTransform>()) : Make<Transform>();
    m_transform->m_owner = this;
}

Ref<SceneObject> SceneObject::CreateTemplate(std::string name, bool hasRect) {
    return Make<SceneObject>(std::move(name), hasRect);  // a template until JoinScene() puts it in a scene
}
Ref<SceneObject> SceneObject::Create(std::string name, SceneObject* parent) {
    auto object = CreateTemplate(std::move(name), /*hasRect=*/false);
    object->JoinScene(parent);
    return object;
}
Ref<SceneObject> SceneObject::CreateRect(std::string name, SceneObject* parent) {
    auto object = CreateTemplate(std::move(name), /*hasRect=*/true);
    object->JoinScene(parent);
    return object;
}

void SceneObject::JoinScene(SceneObject* parent) { MoveTo(parent, parent ? nullptr : &Scenes::Active()); }

void SceneObject::SetActive(bool active) {
    m_activeSelf = active;
    RefreshActive();
}

void SceneObject::RefreshActive() {
    auto* parent = m_parent.Get();
    bool active = m_activeSelf && IsAlive() && (parent ? parent->m_active : m_scene != nullptr);
    if (active == m_active) return;
    Ref<SceneObject> keep = this;  // hooks of components, such as OnEnable, may destroy this object
    m_active = active;
    if (!active) ++m_deactivations;  // routines of its components end when this number has changed
    // Hooks may remove components and children: then the next one is at the same index. Compare with Raw(),
    // since Get() returns null for destroyed ones. The loops end if a hook changes m_active again.
    for (size_t i = 0; i < m_components.size() && m_active == active;) {
        Ref<Component> component = m_components[i];
        if (active)
            Activate(*component);
        else
            Deactivate(*component);
        if (i < m_components.size() && m_components[i].Raw() == component.Raw()) ++i;
    }
    for (size_t i = 0; i < m_children.size() && m_active == active;) {
        Ref<SceneObject> child = m_children[i];
        child->RefreshActive();
        if (i < m_children.size() && m_children[i].Raw() == child.Raw()) ++i;
    }
    NotifyChildrenChanged(m_parent.Get());  // layouts only arrange active children
}

void SceneObject::Activate(Component& c) {
    if (!c.IsAlive()) return;
    if (!c.m_awake) {
        c.m_awake = true;
        Guarded(m_name, [&] { c.Awake(); });  // logs exceptions, with this name
    }
    if (!c.m_enabled || !m_active || c.m_active || !c.IsAlive()) return;
    c.m_active = true;
    if (!c.m_started) FrameLoop::QueueStart(c);
    Guarded(m_name, [&] { c.OnEnable(); });
}

void SceneObject::Deactivate(Component& c) {
    if (!c.m_active) return;
    c.m_active = false;
    Guarded(m_name, [&] { c.OnDisable(); });
}

Scene* SceneObject::GetScene() const {
    auto* top = this;
    while (auto* parent = top->m_parent.Get()) top = parent;
    return top->m_scene;
}

std::vector<Ref<SceneObject>>& SceneObject::Siblings() const {
    static std::vector<Ref<SceneObject>> none;  // always empty, for templates without a parent
    if (auto* parent = m_parent.Get()) return parent->m_children;
    return m_scene ? m_scene->m_roots : none;
}

void SceneObject::MoveTo(SceneObject* parent, Scene* scene) {
    Ref<SceneObject> keep = this;  // the list of siblings may hold the only other reference
    std::erase_if(Siblings(), [this](auto& o) { return o.Raw() == this; });
    NotifyChildrenChanged(m_parent.Get());
    m_parent = parent;
    m_scene = parent ? nullptr : scene;
    if (parent || scene) Siblings().push_back(keep);
    m_transform->MarkMoved();
    if (auto* rect = m_transform->AsRect()) rect->NotifyRectChanged();
    NotifyParentChanged();
    NotifyChildrenChanged(parent);
    RefreshActive();
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorld) {
    if (m_parent.Get() == parent) return;
    ASSERT(!parent || !parent->IsPartOf(this));  // IsPartOf() is also true for the same object
    Matrix oldWorld = m_transform->LocalToWorld();
    Quaternion rotation = m_transform->Rotation();
    MoveTo(parent, GetScene());
    if (!keepWorld) return;
    m_transform->SetPositionAndRotation(Vec3(oldWorld[3]), rotation);
    // Keeps the size in the world if the new ancestors have another scale. The length of a matrix column is
    // the scale of that axis.
    Matrix newWorld = m_transform->LocalToWorld();
    Vec3 scale = m_transform->LocalScale();
    for (int i = 0; i < 3; ++i) {
        float newScale = glm::length(Vec3(newWorld[i]));
        if (newScale > 0) scale[i] *= glm::length(Vec3(oldWorld[i])) / newScale;
    }
    m_transform->SetLocalScale(scale);
}

void SceneObject::NotifyChildrenChanged(SceneObject* parent) {
    if (parent && onChildrenChanged) onChildrenChanged(*parent);
}

void SceneObject::NotifyParentChanged() {
    for (auto& c : std::vector(m_components))
        if (c && c->m_awake) Guarded(m_name, [&] { c->OnParentChanged(); });
    for (auto& child : std::vector(m_children)) child->NotifyParentChanged();
}

Weak<SceneObject> SceneObject::Child(size_t index) const {
    return index < m_children.size() ? m_children[index].Get() : nullptr;
}

int SceneObject::SiblingIndex() const {
    auto& siblings = Siblings();
    auto at = std::find_if(siblings.begin(), siblings.end(), [this](auto& o) { return o.Raw() == this; });
    return at == siblings.end() ? 0 : static_cast<int>(at - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
    auto& siblings = Siblings();
    if (siblings.empty()) return;
    size_t from = SiblingIndex(), to = std::clamp<size_t>(std::max(index, 0), 0, siblings.size() - 1);
    if (from == to) return;
    auto first = siblings.begin();
    // Moves this object from index `from` to `to`, and those in between by one.
    if (from < to)
        std::rotate(first + from, first + from + 1, first + to + 1);
    else
        std::rotate(first + to, first + from, first + from + 1);
    NotifyChildrenChanged(m_parent.Get());
}

Weak<SceneObject> SceneObject::Topmost() {
    auto* top = this;
    while (auto* parent = top->m_parent.Get()) top = parent;
    return top;
}

bool SceneObject::IsPartOf(const SceneObject* ancestor) const {
    for (auto* o = this; o; o = o->m_parent.Get())
        if (o == ancestor) return true;
    return false;
}

Weak<SceneObject> SceneObject::Find(std::string_view path) const {
    auto* at = this;
    while (at) {
        auto slash = path.find('/');
        auto name = path.substr(0, slash);
        auto child = std::find_if(at->m_children.begin(), at->m_children.end(),
                                  [&](auto& o) { return o && o->m_name == name; });
        if (child == at->m_children.end()) return {};
        at = child->Get();
        if (slash == std::string_view::npos) break;
        path.remove_prefix(slash + 1);
    }
    return const_cast<SceneObject*>(at);
}

void SceneObject::Add(const Ref<Component>& component) {
    component->m_owner = this;
    m_components.push_back(component);
    if (m_active) Activate(*component);
}

// Call before destroying. Retired objects are still alive, but callbacks bound to them no longer run.
void SceneObject::RetireAll() {
    Retire();
    m_transform->Retire();
    for (auto& c : m_components) c->Retire();
    for (auto& child : m_children) child->RetireAll();
}

namespace {
// Marks an object or component as being destroyed while its OnDestroy hooks run. A hook may try to destroy it
// a second time: `isRepeated` is then true, and the call must do nothing.
class DestroyScope {
public:
    explicit DestroyScope(const Object* object)
        : isRepeated(std::find(s_destroying.begin(), s_destroying.end(), object) != s_destroying.end()) {
        s_destroying.push_back(object);
    }
    ~DestroyScope() { s_destroying.pop_back(); }
    DestroyScope(const DestroyScope&) = delete;
    DestroyScope& operator=(const DestroyScope&) = delete;

    const bool isRepeated;

private:
    static inline std::vector<const Object*> s_destroying;
};
}  // namespace

void SceneObject::DestroyTree() {
    DestroyScope scope(this);
    if (scope.isRepeated) return;
    for (auto& c : std::vector(m_components)) {
        if (!c) continue;
        DestroyScope componentScope(c.Raw());
        if (!componentScope.isRepeated) Guarded(m_name, [&] { c->OnDestroy(); });
    }
    for (auto& child : std::vector(m_children)) child->DestroyTree();
    for (auto& c : m_components) c->MarkDestroyed();
    m_transform->MarkDestroyed();
    MarkDestroyed();
    m_components.clear();
    m_children.clear();
    // The object is destroyed already. The queue only keeps it in memory until the end of the frame, since
    // one of its own hooks may be running.
    FrameLoop::QueueDestroy(this);
}

void Destroy(Object* object) {
    if (!object) return;
    if (auto* sceneObject = As<SceneObject>(object))
        sceneObject->RetireAll();
    else
        object->Retire();
    FrameLoop::QueueDestroy(object);  // calls DestroyNow() at the end of the frame
}

void DestroyNow(Object* object) {
    if (!object || !object->IsAlive()) return;
    Ref<Object> keep = object;
    if (auto* sceneObject = As<SceneObject>(object)) {
        sceneObject->RetireAll();
        sceneObject->SetActive(false);
        if (!sceneObject->IsAlive()) return;  // an OnDisable hook has already destroyed it
        auto* parent = sceneObject->m_parent.Get();
        std::erase_if(sceneObject->Siblings(), [&](auto& o) { return o.Raw() == sceneObject; });
        sceneObject->DestroyTree();
        SceneObject::NotifyChildrenChanged(parent);
    } else if (auto* component = As<Component>(object)) {
        component->Retire();
        component->SetEnabled(false);
        DestroyScope scope(component);
        if (!component->IsAlive() || scope.isRepeated) return;
        // The component may have no owner whose name could be logged.
        Guarded("destroy", [&] { component->OnDestroy(); });
        component->MarkDestroyed();
        if (auto* owner = component->m_owner.Get())
            std::erase_if(owner->m_components, [&](auto& c) { return c.Raw() == component; });
    } else {
        object->MarkDestroyed();
    }
}

}  // namespace Platform
