#pragma once
#include <string>
#include <vector>

#include "platform/Component.h"
#include "platform/Transform.h"

namespace Platform {

class Scene;

// Each object is on one layer. A camera draws only the layers in its mask.
namespace LayerDefine {
inline constexpr int standard = 0;
inline constexpr int ignoreRaycast = 2;            // only used in prefabs
inline constexpr int UIShowLayer = 5;              // visible windows
inline constexpr int UIHideLayer = 9;              // hidden windows: neither drawn nor clicked
inline constexpr int world3DUI = 10;               // like UIShowLayer, but no window uses it
inline constexpr int SceneTargetObjectLayer = 11;  // objects that the player can find in a scene
inline constexpr int SceneDrawingBoardLayer = 12;  // brush strokes
inline constexpr int SceneCameraTrigger = 13;      // only used in prefabs
int Number(std::string_view name);                 // the layer with this name in prefabs; -1 if unknown
}  // namespace LayerDefine

// A named object in a scene, with a transform, components and children. It is owned by its parent,
// or by its scene if it is a root.
class SceneObject final : public Object {
public:
    // Creates a child of `parent`, or a root of the active scene if that is null. Objects on a canvas need
    // CreateRect, which gives them a RectTransform.
    static Ref<SceneObject> Create(std::string name, SceneObject* parent = nullptr);
    static Ref<SceneObject> CreateRect(std::string name, SceneObject* parent = nullptr);
    // Creates a template: an object outside all scenes, for prefabs and trees under construction. The hooks
    // of its components (Awake, Update and so on) don't run, and look-ups don't find it.
    static Ref<SceneObject> CreateTemplate(std::string name, bool hasRect);
    // Moves a template into a scene: as a child of `parent`, or as a root of the active scene if that is
    // null.
    void JoinScene(SceneObject* parent = nullptr);
    // Turns the object into a template, which only its references keep alive. JoinScene() brings it back.
    void LeaveScene() { MoveTo(nullptr, nullptr); }

    const std::string& Name() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    const std::string& Tag() const { return m_tag; }
    void SetTag(std::string tag) { m_tag = std::move(tag); }
    int Layer() const { return m_layer; }
    void SetLayer(int layer) { m_layer = layer; }

    void SetActive(bool active);
    // The value that was passed to SetActive, even if an ancestor is inactive.
    bool IsActiveSelf() const { return m_activeSelf; }
    // True if IsActiveSelf() is true for the object and all its ancestors, and the object is in a scene.
    bool IsActive() const { return m_active; }

    Weak<SceneObject> Parent() const { return m_parent; }
    // A null parent makes the object a root of its scene. With keepWorld, it keeps its position, rotation and
    // scale in the world, otherwise those relative to its parent.
    void SetParent(SceneObject* parent, bool keepWorld = false);
    const std::vector<Ref<SceneObject>>& Children() const { return m_children; }
    size_t ChildCount() const { return m_children.size(); }
    Weak<SceneObject> Child(size_t index) const;  // null past the end
    int SiblingIndex() const;
    void SetSiblingIndex(int index);                   // past the end: moves it to the end
    Weak<SceneObject> Topmost();                       // the root of its tree
    bool IsPartOf(const SceneObject* ancestor) const;  // true for the object itself too
    Scene* GetScene() const;                           // null for a template

    Weak<Transform> GetTransform() const { return m_transform; }
    Weak<RectTransform> GetRect() const {
        auto* transform = m_transform.Get();
        return transform ? transform->AsRect() : nullptr;
    }

    // Finds a descendant by its path, such as "a/b", even if it is inactive. Null if there is none.
    Weak<SceneObject> Find(std::string_view path) const;

    const std::vector<Ref<Component>>& Components() const { return m_components; }
    template <class T>
    Weak<T> Add() {
        auto component = Make<T>();
        Add(component);
        return component;
    }
    void Add(const Ref<Component>& component);

    // The first component of type T, which can be a base class or interface. Null if there is none.
    template <class T>
    Weak<T> Get() const {
        for (auto& c : m_components)
            if (auto* found = As<T>(c.Raw())) return found;
        return {};
    }
    // Searches the object itself, then its descendants, depth first.
    template <class T>
    Weak<T> GetBelow(bool includeInactive = true) const {
        Weak<T> found;
        VisitWhile(includeInactive, [&](const SceneObject& o) { return !(found = o.Get<T>()); });
        return found;
    }
    template <class T>
    std::vector<Weak<T>> GetAllBelow(bool includeInactive = true) const {
        std::vector<Weak<T>> found;
        VisitWhile(includeInactive, [&](const SceneObject& o) {
            for (auto& c : o.m_components)
                if (auto* match = As<T>(c.Raw())) found.emplace_back(match);
            return true;
        });
        return found;
    }
    template <class T>
    std::vector<Weak<T>> GetAll() const {
        std::vector<Weak<T>> found;
        for (auto& c : m_components)
            if (auto* match = As<T>(c.Raw())) found.emplace_back(match);
        return found;
    }
    // Searches the object itself, then its ancestors.
    template <class T>
    Weak<T> GetAbove() const {
        for (auto* o = this; o; o = static_cast<SceneObject*>(o->m_parent.Raw()))
            if (auto found = o->Get<T>()) return found;
        return {};
    }

    // Called when children are added, removed, reordered, activated or deactivated. The layout code sets it,
    // to arrange them.
    static inline void (*onChildrenChanged)(SceneObject& parent) = nullptr;

private:
    friend class Component;
    friend class Scene;
    friend class Scenes;
    friend class FrameLoop;
    friend class Transform;
    friend void Destroy(Object* object);
    friend void DestroyNow(Object* object);
    template <class T, class... A>
    friend auto Make(A&&... a);

    SceneObject(std::string name, bool hasRect);

    // Visits this object and its descendants until `visit` returns false. Returns false in that case.
    template <class Visit>
    bool VisitWhile(bool includeInactive, Visit visit) const {
        if (!includeInactive && !m_active) return true;
        if (!visit(*this)) return false;
        for (auto& child : m_children)
            if (child && !child->VisitWhile(includeInactive, visit)) return false;
        return true;
    }
    std::vector<Ref<SceneObject>>& Siblings() const;  // including this object
    // Without a parent the object becomes a root of the scene, or a template if both are null.
    void MoveTo(SceneObject* parent, Scene* scene);
    void RefreshActive();  // updates m_active here and below, and runs the hooks
    void Activate(Component& component);
    void Deactivate(Component& component);
    void NotifyParentChanged();
    static void NotifyChildrenChanged(SceneObject* parent);
    // Retires the object, its components and its descendants: callbacks bound to them no longer run.
    void RetireAll();
    void DestroyTree();

    std::string m_name, m_tag = "Untagged";
    int m_layer = 0;
    bool m_activeSelf = true, m_active = false;  // see IsActiveSelf() and IsActive()
    Weak<SceneObject> m_parent;
    Scene* m_sceneIfRoot = nullptr;  // null for children and templates
    // How often it was deactivated, by itself or with an ancestor. Its routines end when this number changes.
    uint32_t m_deactivations = 0;
    Ref<Transform> m_transform;
    std::vector<Ref<SceneObject>> m_children;
    std::vector<Ref<Component>> m_components;
};

template <class T>
Weak<T> Component::Get() const {
    return m_owner->Get<T>();
}

// Destroys a scene object with its descendants, or a single component, at the end of the frame. Callbacks
// that are bound to them no longer run from now on.
void Destroy(Object* object);
template <class Base, class T>
void Destroy(const Pointer<Base, T>& pointer) {
    Destroy(static_cast<Object*>(pointer.Get()));
}
// The same, but immediately.
void DestroyNow(Object* object);
template <class Base, class T>
void DestroyNow(const Pointer<Base, T>& pointer) {
    DestroyNow(static_cast<Object*>(pointer.Get()));
}

// Copies an object with its components and descendants. Only stored fields are copied (see FieldVisitor); all
// other state starts new. References within the original tree become references within the copy. The copy's
// name ends in "(Clone)". If `parent` is null, the copy becomes a root of the active scene.
Ref<SceneObject> Instantiate(const SceneObject& original, SceneObject* parent = nullptr);
// True if a copy that Instantiate made still equals a new one: it has the same objects and components with
// the same stored fields.
bool IsUnchangedCopy(const SceneObject& copy, const SceneObject& original);

}  // namespace Platform
