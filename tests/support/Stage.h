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

// Runs the game's windows without the rest of the client. A test creates the prefabs of its windows, opens
// them, and controls them with the functions of AutoPlayer. Nothing is drawn unless `draws` is true. Files
// are written to a temporary folder.
class Stage : public QuarinGame::AutoPlayer {
public:
    explicit Stage(bool draws = false);
    ~Stage();

    // The client then gets this asset by this name, even if the game has one of its own. If it is a
    // SceneObject, each request gets a new copy.
    void AddAsset(const std::string& name, const Platform::Ref<Platform::Object>& asset) {
        m_testAssets[name] = asset;
    }
    // Creates and adds the prefab of an empty window. The test can fill it before the client opens the
    // window. Windows with a higher order are in front.
    Platform::Ref<Platform::SceneObject> CreateWindowPrefab(const std::string& name, int order);

    // AutoPlayer presses positions and taps widgets by their names. These functions take the object itself.
    using AutoPlayer::Press, AutoPlayer::Tap;
    void Press(const Platform::SceneObject& object, int finger = 0) {
        AutoPlayer::Press(CentreOf(object), finger);
    }
    void Tap(const Platform::SceneObject& object) { TapAt(CentreOf(object)); }

    // Returns an action that increases `calls` each time that it is called.
    static SafeAction<> CountCalls(int& calls) {
        return Platform::Bind([&calls] { ++calls; });
    }

    int assetsInUse = 0;    // assets from AddAsset that were requested and not yet released
    std::string lastSound;  // the name of the last sound effect that was played

private:
    TestFolders m_folders;
    using AssetCallback = EngineCore::EngineCoreEvents::ResourceEvent::AssetCallback;
    // Handles all requests of the client for assets.
    void GetAsset(const std::string& name, const AssetCallback& callback, EngineCore::LoadPriority priority);

    std::map<std::string, Platform::Ref<Platform::Object>> m_testAssets;
};

// Creates a child with components. The x and y of `rect` are the offset of its centre from the parent's.
template <class... Components>
Platform::Weak<Platform::SceneObject> AddObject(Platform::SceneObject& parent, const std::string& name,
                                                Platform::Rectangle rect = {0, 0, 100, 40}) {
    // CreateTemplate() creates an object outside the scene. It joins the parent when it is complete.
    auto object = Platform::SceneObject::CreateTemplate(name, /*hasRect=*/true);
    object->GetRect()->SetSizeDelta({rect.width, rect.height});
    object->GetRect()->SetAnchoredPosition({rect.x, rect.y});
    (object->template Add<Components>(), ...);
    object->SetParent(&parent);
    return object;
}
