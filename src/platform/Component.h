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

// Handle of a routine: a function that runs once a frame for a component (see Component::StartRoutine).
// Destroying the handle doesn't end the routine.
class Routine {
public:
    void Cancel();

private:
    friend class Component;
    std::weak_ptr<bool> m_isRunning;
};

// Behaviour of a scene object. Subclasses override hooks: the protected methods from Awake to OnDestroy.
// Exceptions in hooks are logged as errors.
class Component : public Object {
public:
    Component();

    Weak<SceneObject> Owner() const { return m_owner; }  // the object that has this component
    Weak<Transform> GetTransform() const;
    Weak<RectTransform> GetRect() const;  // null outside the canvas
    template <class T>
    Weak<T> Get() const;  // the first component of type T on the same object; null if there is none

    bool IsEnabled() const { return m_enabled; }
    void SetEnabled(bool enabled);
    // True if the component is enabled and its object is active.
    bool IsActive() const { return m_active; }

    // Lists the fields that are stored in prefabs and scenes. Loading sets them before any hook runs.
    virtual void VisitFields(FieldVisitor&) {}
    // Returns the method with this name, for tweens in prefabs: they name the method to call when they
    // finish. Empty for an unknown name.
    virtual Callback<void()> Method(std::string_view /*name*/) { return {}; }

    // Calls `step` at once, then once a frame until it returns false. The routine also ends when the
    // component is destroyed or its object is deactivated.
    Routine StartRoutine(std::function<bool()> step);

protected:
    virtual void Awake() {}      // once, when its object is first active, even if the component is disabled
    virtual void OnEnable() {}   // each time it becomes active
    virtual void OnDisable() {}  // each time it stops being active
    virtual void Start() {}      // once, before the first Update
    // Called in each frame. To save time, these default versions switch off further calls.
    virtual void Update() { StopUpdates(); }
    virtual void LateUpdate() { m_needsLateUpdate = false; }
    void StopUpdates() { m_needsUpdate = false; }  // call if Update is never needed again
    virtual void OnPause(bool isPaused) {}  // the window was minimised or restored, see FrameLoop::Pause
    virtual void OnQuit() {}                // the game ends
    virtual void OnRectChanged() {}         // the rectangle of its object may have changed
    virtual void OnParentChanged() {}       // its object or an ancestor has a new parent
    virtual void OnDestroy() {}             // the last hook; called even if Awake never ran
    // True if Update must run before that of all other components. For the root component of the game.
    virtual bool UpdatesFirst() const { return false; }

private:
    friend class SceneObject;
    friend class FrameLoop;
    friend class RectTransform;
    friend void DestroyNow(Object* object);

    Weak<SceneObject> m_owner;
    bool m_enabled = true, m_active = false;
    bool m_awake = false, m_started = false;              // Awake and Start have been called
    bool m_needsUpdate = true, m_needsLateUpdate = true;  // Update and LateUpdate are still called
};

// A registered component class: prefabs and scenes can contain its components, and Instantiate can copy them.
class ComponentClass {
public:
    using Maker = Ref<Component> (*)();

    ComponentClass(const char* name, std::type_index type, Maker make);

    // These return null if the class isn't registered.
    static const ComponentClass* Find(std::string_view name);
    static const ComponentClass* Of(const Component& component);
    static const std::vector<const ComponentClass*>& All();

    const std::string name;
    const std::type_index type;
    const Maker make;
};

// Registers a component class. Use this in its source file.
#define REGISTER_COMPONENT(Class)                              \
    static const ::Platform::ComponentClass registered##Class{ \
        #Class, typeid(Class),                                 \
        []() -> ::Platform::Ref<::Platform::Component> { return ::Platform::Make<Class>(); }};

}  // namespace Platform
