#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "platform/Callback.h"
#include "platform/FieldVisitor.h"
#include "platform/Object.h"

namespace Platform {

class SceneObject;
class Transform;
class RectTransform;

// Handle of a running routine. The routine continues if the handle is dropped.
class Routine {
public:
    void Cancel();

private:
    friend class Component;
    std::weak_ptr<bool> m_running;
};

// Behaviour of a scene object. The frame loop calls its hooks; an exception in a hook is logged as an error.
class Component : public Object {
public:
    Component();

    Weak<SceneObject> Owner() const { return m_owner; }
    Weak<Transform> GetTransform() const;
    Weak<RectTransform> GetRect() const;  // null outside the canvas
    template <class T>
    Weak<T> Get() const;  // another component of the same object

    bool IsEnabled() const { return m_enabled; }
    void SetEnabled(bool enabled);
    // True if the component is enabled and its object is active.
    bool IsActive() const { return m_running; }

    // Names the fields that are stored in prefabs and scenes. They are set before any hook runs.
    virtual void VisitFields(FieldVisitor&) {}
    // Returns the method that a tween of a prefab calls by name when it finishes; empty for an unknown name.
    virtual Callback<void()> Method(std::string_view) { return {}; }

    // Calls step at once, then once a frame for as long as it returns true. The routine also ends when the
    // component is destroyed or its object is deactivated.
    Routine StartRoutine(std::function<bool()> step);

protected:
    virtual void Awake() {}      // once, when its object is first active, even if the component is disabled
    virtual void OnEnable() {}   // each time it becomes active
    virtual void OnDisable() {}  // each time it stops being active
    virtual void Start() {}      // once, before the first Update
    // The base versions run only if a class doesn't override them. They end the calls, to save time.
    virtual void Update() { StopUpdates(); }
    virtual void LateUpdate() { m_updatesLate = false; }
    void StopUpdates() { m_updates = false; }  // call if Update is never needed again
    virtual void OnPause(bool isPaused) {}
    virtual void OnQuit() {}
    virtual void OnRectChanged() {}
    virtual void OnParentChanged() {}
    virtual void OnDestroy() {}  // the last hook; called even if Awake never ran
    // True if Update runs before that of all other components. Only the game's root component does this.
    virtual bool UpdatesFirst() const { return false; }

private:
    friend class SceneObject;
    friend class FrameLoop;
    friend class RectTransform;
    friend void DestroyNow(Object* object);

    Weak<SceneObject> m_owner;
    bool m_enabled = true;
    bool m_awake = false, m_running = false, m_started = false;
    bool m_updates = true, m_updatesLate = true;
};

// A registered component class. Prefabs and scenes can name it, and Instantiate can copy it.
class ComponentClass {
public:
    using Maker = Ref<Component> (*)();

    ComponentClass(const char* name, std::type_index type, Maker make);

    static const ComponentClass* Find(std::string_view name);
    static const ComponentClass* Of(const Component& component);
    static const std::vector<const ComponentClass*>& All();

    const std::string name;
    const std::type_index type;
    const Maker make;
};

// Use this in the source file of the class.
#define REGISTER_COMPONENT(Class)                              \
    static const ::Platform::ComponentClass registered##Class{ \
        #Class, typeid(Class),                                 \
        []() -> ::Platform::Ref<::Platform::Component> { return ::Platform::Make<Class>(); }};

}  // namespace Platform
