#pragma once
#include "platform/Object.h"

namespace EngineCore {

// A part of the client that exists until the process ends and is updated every frame.
class AbstractModule : public Platform::Object {
public:
    // Called once. A module that must load something first overrides this and sets m_isStarted later.
    virtual void Start() { m_isStarted = true; }
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void Dispose() {}  // never called by the client, which keeps its modules until it quits

    // The engine is ready once this is true for every module.
    bool IsModuleStarted() const { return m_isStarted; }

    // Whether the module is enabled. Each module decides what that means: Update() is called in any case.
    bool Enable() const { return _enable; }
    void SetEnable(bool value) {
        if (value != _enable) setEnable(value);
    }

protected:
    // Called by SetEnable() when the value changes. Overrides must call this implementation, too.
    virtual void setEnable(bool value) { _enable = value; }

    bool m_isStarted = false;

private:
    bool _enable = true;
};

// A module with one instance. It must be created before the first call of Instance().
template <class T>
class SingletonModule : public AbstractModule {
public:
    static T& Instance() { return static_cast<T&>(*s_instance); }

protected:
    SingletonModule() { s_instance = this; }
    static bool Exists() { return bool(s_instance); }

private:
    static inline Platform::Weak<AbstractModule> s_instance;
};

}  // namespace EngineCore
