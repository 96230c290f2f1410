#pragma once
#include <string>
#include <typeinfo>

#include "platform/Scene.h"

namespace EngineCore {

// The qualified class name, such as "QuarinGame.ScreenDrawer".
std::string NameOf(const std::type_info& type);

// A manager with one instance, which is created on first use. It is never destroyed at exit, since it may
// hold textures and the renderer is gone by then.
template <class T>
class Singleton : public Platform::Object {
public:
    static T& Instance() {
        if (!InstanceRef()) InstanceRef() = Platform::Make<T>();
        return *InstanceRef();
    }
    static void Destroy() { InstanceRef() = nullptr; }  // The next use creates a new instance.

private:
    static Platform::Ref<T>& InstanceRef() {
        static auto* instance = new Platform::Ref<T>;
        return *instance;
    }
};

// A component with one instance. The first use looks for it in the loaded scenes; if there is none, it is
// created on a new object.
template <class T>
class MonoSingleton : public Platform::Component {
public:
    static Platform::Weak<T> instance() {
        if (!s_instance) s_instance = Platform::Scenes::FindFirst<T>();
        if (!s_instance) {
            auto object = Platform::SceneObject::Create("Singleton of " + NameOf(typeid(T)));
            s_instance = object->Add<T>();
            s_instance->Init();
        }
        return s_instance;
    }

protected:
    virtual void Init() {}  // called only if instance() creates the component
    void Awake() override {
        if (!s_instance) s_instance = static_cast<T*>(this);
    }
    void OnQuit() override { s_instance = nullptr; }

private:
    static inline Platform::Weak<T> s_instance;
};

}  // namespace EngineCore
