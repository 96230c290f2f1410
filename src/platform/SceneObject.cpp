#include "platform/SceneObject.h"

#include <algorithm>
#include <unordered_map>

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"

namespace Platform {

// Hooks are the methods that components override, such as Awake and OnDestroy. A hook may change the object
// tree and even destroy its own object. So functions that run hooks hold a Ref to the object, and expect its
// lists to change.
// A template is an object outside all scenes. It is never active, so its components do nothing.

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
    return Make<SceneObject>(std::move(name), hasRect);  // every object starts as a template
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

// Returns the index of the element after `current`. That is still `index` if a hook has removed `current`.
template <class T>
static size_t NextIndex(const std::vector<Ref<T>>& list, size_t index, const Ref<T>& current) {
    // Compares with Raw(), since == treats destroyed objects as null.
    return index < list.size() && list[index].Raw() == current.Raw() ? index + 1 : index;
}

void SceneObject::RefreshActive() {
    auto* parent = m_parent.Get();
    bool isParentActive = parent ? parent->m_active : m_sceneIfRoot != nullptr;  // scenes are always active
    bool active = m_activeSelf && isParentActive && IsAlive();
    if (active == m_active) return;
    Ref<SceneObject> keep = this;
    m_active = active;
    if (!active) ++m_deactivations;  // FrameLoop then ends the per-frame routines of its components.
    // If a hook changes m_active again, that call updates all components and children, and these loops end.
    for (size_t i = 0; i < m_components.size() && m_active == active;) {
        Ref<Component> component = m_components[i];
        active ? Activate(*component) : Deactivate(*component);
        i = NextIndex(m_components, i, component);
    }
    for (size_t i = 0; i < m_children.size() && m_active == active;) {
        Ref<SceneObject> child = m_children[i];
        child->RefreshActive();
        i = NextIndex(m_children, i, child);
    }
    NotifyChildrenChanged(m_parent.Get());  // The parent's layout only arranges active children.
}

void SceneObject::Activate(Component& component) {
    if (!component.IsAlive()) return;
    if (!component.m_awake) {  // Awake runs once, even if the component is disabled.
        component.m_awake = true;
        Guarded(m_name, [&] { component.Awake(); });  // logs exceptions, with this name
    }
    bool canBeActive = m_active && component.m_enabled && component.IsAlive();
    if (!canBeActive || component.IsActive()) return;
    component.m_active = true;
    if (!component.m_started) FrameLoop::QueueStart(component);
    Guarded(m_name, [&] { component.OnEnable(); });
}

void SceneObject::Deactivate(Component& component) {
    if (!component.IsActive()) return;
    component.m_active = false;
    Guarded(m_name, [&] { component.OnDisable(); });
}

Scene* SceneObject::GetScene() const {
    auto* top = this;
    while (auto* parent = top->m_parent.Get()) top = parent;
    return top->m_sceneIfRoot;
}

std::vector<Ref<SceneObject>>& SceneObject::Siblings() const {
    static std::vector<Ref<SceneObject>> none;  // always empty, for templates without a parent
    if (auto* parent = m_parent.Get()) return parent->m_children;
    return m_sceneIfRoot ? m_sceneIfRoot->m_roots : none;
}

void SceneObject::MoveTo(SceneObject* parent, Scene* scene) {
    Ref<SceneObject> keep = this;  // the list of siblings may hold the only other reference
    std::erase_if(Siblings(), [this](auto& o) { return o.Raw() == this; });
    NotifyChildrenChanged(m_parent.Get());
    m_parent = parent;
    m_sceneIfRoot = parent ? nullptr : scene;
    if (parent || scene) Siblings().push_back(keep);
    m_transform->MarkMoved();
    if (auto* rect = m_transform->AsRect()) rect->NotifyRectChanged();
    NotifyParentChanged();
    NotifyChildrenChanged(parent);
    RefreshActive();
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorld) {
    if (m_parent.Get() == parent) return;
    ASSERT(!parent || !parent->IsPartOf(this));  // an object can't be its own ancestor
    Matrix oldWorld = m_transform->LocalToWorld();
    Quaternion rotation = m_transform->Rotation();
    MoveTo(parent, GetScene());
    if (!keepWorld) return;
    m_transform->SetPositionAndRotation(Vec3(oldWorld[3]), rotation);
    // Keep the size in the world, too. The length of a matrix column is the scale of that axis.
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

// Scene objects are destroyed in three steps, each with all components and descendants:
// 1. RetireAll(): callbacks that are bound to them no longer run. Everything else still works.
// 2. DestroyNow(), called directly or at the end of the frame: runs the OnDisable hooks.
// 3. DestroyTree(): runs the OnDestroy hooks. From then on, references to the objects behave as null.
void Destroy(Object* object) {
    if (!object) return;
    if (auto* sceneObject = As<SceneObject>(object))
        sceneObject->RetireAll();
    else
        object->Retire();
    FrameLoop::QueueDestroy(object);  // calls DestroyNow() at the end of the frame
}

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
        Guarded("destroy", [&] { component->OnDestroy(); });  // There may be no owner to name in the log.
        component->MarkDestroyed();
        if (auto* owner = component->m_owner.Get())
            std::erase_if(owner->m_components, [&](auto& c) { return c.Raw() == component; });
    } else {
        object->MarkDestroyed();
    }
}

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
    // One of the object's own hooks may be running. If it throws, the error is logged with the object's name.
    FrameLoop::KeepUntilFrameEnd(this);
}

}  // namespace Platform
