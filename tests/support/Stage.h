#pragma once
#include <map>
#include <string>

#include "main/AutoPlayer.h"
#include "platform/Scene.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Image.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/Controls.h"
#include "support/TestFolders.h"
#include "ui/windows/UILogicBase.h"

// The canvas with its windows, without the rest of the client, and functions to play with them. Nothing is
// drawn unless `draws` is true. Files are written to a folder of its own.
class Stage : public QuarinGame::AutoPlayer {
public:
    explicit Stage(bool draws = false);
    ~Stage();

    // Provides an asset in place of a packed one. If it is an object, each request gets a copy.
    void Serve(const std::string& name, const Platform::Ref<Platform::Object>& asset) { m_own[name] = asset; }
    // Provides an empty window, which the test can fill.
    Platform::Ref<Platform::SceneObject> Window(const std::string& name, int order);

    using AutoPlayer::Press, AutoPlayer::Tap;
    void Press(const Platform::SceneObject& object, int finger = 0) {
        AutoPlayer::Press(CentreOf(object), finger);
    }
    void Tap(const Platform::SceneObject& object) { TapAt(CentreOf(object)); }

    // Returns an action that counts its calls.
    static SafeAction<> Count(int& times) {
        return Platform::Bind(nullptr, [&times] { ++times; });
    }

    int assetsInUse = 0;  // provided assets that were requested and not yet released
    std::string lastSound;

private:
    TestFolders m_folders;
    using AssetCallback = EngineCore::EngineCoreEvents::ResourceEvent::AssetCallback;
    void GetAsset(const std::string& name, const AssetCallback& callback, EngineCore::LoadPriority priority);

    std::map<std::string, Platform::Ref<Platform::Object>> m_own;
};

// Creates an object with components. `rect` is its position relative to the parent's middle, and its size.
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
