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

// A routine under way. Forgetting it changes nothing; the routine ends by itself.
class Routine {
public:
    void Cancel();

private:
    friend class Component;
    std::weak_ptr<bool> m_running;
};

// A piece of behaviour on an object of a scene. The frame calls its hooks; one that throws costs an error
// line.
class Component : public Object {
public:
    Component();

    Weak<SceneObject> Owner() const { return m_owner; }
    Weak<Transform> GetTransform() const;
    Weak<RectTransform> GetRect() const;  // none outside the canvas
    template <class T>
    Weak<T> Get() const;  // another component of the same object

    bool IsEnabled() const { return m_enabled; }
    void SetEnabled(bool enabled);
    // Enabled, and its object active with all above it.
    bool IsActive() const { return m_running; }

    // Names the authored fields. They are filled before any hook runs.
    virtual void VisitFields(FieldVisitor&) {}
    // What the finish lists of authored tweens may call by name; an empty callback for an unknown one.
    virtual Callback<void()> Method(std::string_view) { return {}; }

    // The step runs once inside the call, then once a frame, for as long as it returns true. It ends with the
    // component, and when the object is switched off.
    Routine StartRoutine(std::function<bool()> step);

protected:
    virtual void Awake() {}      // once, when first active, even if disabled
    virtual void OnEnable() {}   // each time it becomes active ...
    virtual void OnDisable() {}  // ... and stops being so
    virtual void Start() {}      // once, before the first Update
    virtual void Update() { StopUpdates(); }
    virtual void LateUpdate() { m_updatesLate = false; }
    void StopUpdates() { m_updates = false; }  // it needs none any more, however long it lives
    virtual void OnPause(bool) {}
    virtual void OnQuit() {}
    virtual void OnRectChanged() {}
    virtual void OnParentChanged() {}
    virtual void OnDestroy() {}  // last, even if Awake never ran
    // Whether it ticks before all others; the game's root alone does.
    virtual bool TicksFirst() const { return false; }

private:
    friend class SceneObject;
    friend class FrameLoop;
    friend class RectTransform;
    friend void DestroyNow(Object* thing);

    Weak<SceneObject> m_owner;
    bool m_enabled = true;
    bool m_awake = false, m_running = false, m_started = false;
    bool m_updates = true, m_updatesLate = true;
};

// The classes that scene and prefab files may name, and that can be copied.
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

// Beside the class, in its source file.
#define REGISTER_COMPONENT(Class)                              \
    static const ::Platform::ComponentClass registered##Class{ \
        #Class, typeid(Class),                                 \
        []() -> ::Platform::Ref<::Platform::Component> { return ::Platform::Make<Class>(); }};

}  // namespace Platform
