#pragma once
#include <functional>
#include <map>
#include <string>

#include "main/AutoPlayer.h"
#include "platform/Scene.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Image.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/Controls.h"
#include "ui/windows/UILogicBase.h"

// A canvas, its windows and somebody who plays with them, without the rest of the client. Windows are made by
// the test in place of being loaded.
class WindowStage : public QuarinGame::AutoPlayer {
public:
    WindowStage();

    // An asset under this name. A window comes as a template and is copied for everybody who asks for it.
    void Serve(const std::string& name, const Platform::Ref<Platform::Object>& asset) {
        m_assets[name] = asset;
    }
    // An empty window, for the test to fill.
    Platform::Ref<Platform::SceneObject> Window(const std::string& name, int order);

    using AutoPlayer::Press, AutoPlayer::Tap;
    void Press(const Platform::SceneObject& object, int finger = 0) {
        AutoPlayer::Press(CentreOf(object), finger);
    }
    void Tap(const Platform::SceneObject& object) { TapAt(CentreOf(object)); }

    int uses = 0;  // assets handed out and not given back
    std::string lastSound;

private:
    void GetAsset(const std::string& name,
                  const EngineCore::EngineCoreEvents::ResourceEvent::AssetCallback& callback);

    std::map<std::string, Platform::Ref<Platform::Object>> m_assets;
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
