#pragma once
#include <map>
#include <string>

#include "main/AutoPlayer.h"
#include "platform/Scene.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Image.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/Controls.h"
#include "support/OwnFolders.h"
#include "ui/windows/UILogicBase.h"

// The canvas with its windows, and somebody who plays with them, without the rest of the client. Nothing is
// drawn unless a test asks for real pixels. Files go to a folder of its own.
class Stage : public QuarinGame::AutoPlayer {
public:
    explicit Stage(bool draws = false);
    ~Stage();

    // An asset of the test's own, in place of a packed one. Objects are copied for everybody who asks for
    // them.
    void Serve(const std::string& name, const Platform::Ref<Platform::Object>& asset) { m_own[name] = asset; }
    // An empty window, for the test to fill.
    Platform::Ref<Platform::SceneObject> Window(const std::string& name, int order);

    using AutoPlayer::Press, AutoPlayer::Tap;
    void Press(const Platform::SceneObject& object, int finger = 0) {
        AutoPlayer::Press(CentreOf(object), finger);
    }
    void Tap(const Platform::SceneObject& object) { TapAt(CentreOf(object)); }

    // An action that counts how often it runs.
    static SafeAction<> Count(int& times) {
        return Platform::Bind(nullptr, [&times] { ++times; });
    }

    int uses = 0;  // assets of the test's own that are out and were not given back
    std::string lastSound;

private:
    OwnFolders m_folders;
    using AssetCallback = EngineCore::EngineCoreEvents::ResourceEvent::AssetCallback;
    void GetAsset(const std::string& name, const AssetCallback& callback, EngineCore::LoadPriority priority);

    std::map<std::string, Platform::Ref<Platform::Object>> m_own;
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
