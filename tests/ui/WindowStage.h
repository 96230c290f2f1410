#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/kernel/TimeModule.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Image.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/Controls.h"
#include "ui/windows/UILogicBase.h"

// A canvas, its windows and a finger, without the rest of the client. Windows are made in place of being
// loaded.
class WindowStage {
public:
    using Object = Platform::SceneObject;
    template <class T>
    using Weak = Platform::Weak<T>;

    WindowStage();

    // An asset under this name. A window comes as a template and is copied for everybody who asks for it.
    void Serve(const std::string& name, const Platform::Ref<Platform::Object>& asset) {
        m_assets[name] = asset;
    }
    // An empty window, for the test to fill.
    Platform::Ref<Object> Window(const std::string& name, int order);

    void Frame(float seconds = 1 / 60.0f);
    void Run(float seconds);

    void Press(const Weak<Object>& object, int finger = 0);
    void Move(const Platform::Vec2& pixels, int finger = 0);  // by so much
    void Release(int finger = 0);
    void Tap(const Weak<Object>& object);

    int uses = 0;                // assets handed out and not given back
    bool answersAtOnce = false;  // else with the next frame
    std::string lastSound;

private:
    class Modules;
    void GetAsset(const std::string& name,
                  const EngineCore::EngineCoreEvents::ResourceEvent::AssetCallback& callback);

    std::map<std::string, Platform::Ref<Platform::Object>> m_assets;
    std::vector<std::function<void()>> m_answers;
    std::map<int, Platform::Vec2> m_fingers;
    Weak<Platform::Camera> m_camera;
};

// Below its parent, in the middle, with a size and components.
template <class... Components>
Platform::Weak<Platform::SceneObject> Put(Platform::SceneObject& parent, const std::string& name,
                                          Platform::Rectangle rect = {0, 0, 100, 40}) {
    auto object = Platform::SceneObject::CreateTemplate(name, true);
    object->GetRect()->SetSizeDelta({rect.width, rect.height});
    object->GetRect()->SetAnchoredPosition({rect.x, rect.y});
    (object->template Add<Components>(), ...);
    object->SetParent(&parent);
    return object;
}
