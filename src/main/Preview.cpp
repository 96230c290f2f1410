#include "main/Preview.h"

#include "client/GameHooks.h"
#include "client/services/LocalizeModule.h"
#include "config/db/SQLiteLoad.h"
#include "engine/kernel/GameObjectUtil.h"
#include "engine/kernel/LoadPriority.h"
#include "engine/resources/ResourceModule.h"
#include "events/ResourceEvent.h"
#include "events/SystemEvents.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "ui/windows/ShowTweens.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;

static const std::string suffix = ".prefab";
static std::string PrefabName(const std::string& name) {
    return name.ends_with(suffix) ? name : name + suffix;
}

// Returns the window's name without the suffix, or an empty string if there is no such window.
std::string Preview::WindowName(const std::string& name) {
    auto prefab = PrefabName(name);
    bool isWindow = UILogicMapper::AllWindows().contains(prefab);
    return isWindow ? prefab.substr(0, prefab.size() - suffix.size()) : "";
}

static std::string previewName;  // a prefab or a scene to show in place of the game; empty if the game runs
void Preview::ShowInsteadOfGame(const std::string& name) { previewName = name; }

// The asset is null if there is none with this name.
static void ShowPrefab(const std::string&, const Ref<Object>& loaded) {
    auto* object = dynamic_cast<SceneObject*>(loaded.Get());
    if (!object) {
        Log::Critical("there is no window, prefab or scene named ", previewName);
        return FrameLoop::Fail();
    }
    if (object->GetRect()) object->SetParent(Scenes::FindObject("UIRoot").Get());
    GameObjectUtil::SetLayer(object, LayerDefine::UIShowLayer);
    PlayShowTweens(*object);
}
static void LoadPreview() {
    auto& resources = ResourceModule::Instance();
    auto prefab = PrefabName(previewName);
    // The name of a scene has no suffix.
    if (!resources.Knows(prefab) && resources.Knows(previewName))
        ResourceEvent::LoadAdditiveScene(previewName, {});
    else
        ResourceEvent::GetAssetEvent(prefab, Bind(ShowPrefab), LoadPriority::Default);
}
// Labels need the texts from the database, and pictures the shaders.
static void LoadWithTextsAndShaders() {
    SQLiteLoad::LoadSQLite(Bind([] {
        constexpr uint8_t localization = 101;  // module id
        ModuleMgr::Instance().AddModule(localization, Make<LocalizeModule>());
        ResourceModule::Instance().PreloadBundle("shader.bundle", Bind(LoadPreview), LoadPriority::Default);
    }));
}
// Runs when the entry scene starts the client. Replaces the callback that would start the game.
static const AtStart replaceGame([] {
    if (!previewName.empty()) SystemEvents::OnEngineReady = Bind(LoadWithTextsAndShaders);
});

}  // namespace QuarinGame
