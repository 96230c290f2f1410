#include "engine/resources/SceneBundleGroup.h"

#include "engine/resources/ResourceMgr.h"
#include "events/BridgeEvent.h"
#include "platform/Log.h"
#include "platform/Scene.h"

namespace EngineCore {

using namespace Platform;

// Loads the requested scene from its bundle, a file with assets and scenes, and makes it the active one:
//   1. GetScene() has the AssetBundleGroup, `abg`, open the file.
//   2. OnLoadAssetBundle() starts to load the scene from the file.
//   3. OnSceneLoaded() answers the request. It runs for every scene that has loaded.
//   4. Update() runs in each frame. It fails the request if the scene is broken: then step 3 is left out.
// A new request replaces the previous one, whose scene is unloaded in step 3 if it was loading already.

void SceneBundleGroup::GetScene(const std::string& name, const SafeAction<>& onLoaded) {
    m_request = {name, onLoaded};  // replaces an earlier request
    auto bundleName = m_mgr.GetBundleName(name);
    // Some scenes are listed with the extension.
    if (bundleName.empty()) bundleName = m_mgr.GetBundleName(name + ".scene");
    if (bundleName.empty()) {
        DebugUtil::LogError("can not find scene: ", name);
        return FailRequest(name);
    }
    auto onBundle = [this, name, bundleName](const std::string&, const std::shared_ptr<Bundle>& file) {
        OnLoadAssetBundle(name, bundleName, file);
    };
    m_mgr.abg.PreloadBundle(bundleName, Bind(onBundle), LoadPriority::MostPrior, /*onlyOpenFile=*/true);
}

void SceneBundleGroup::OnLoadAssetBundle(const std::string& scene, const std::string& bundleName,
                                         const std::shared_ptr<Bundle>& file) {
    if (!file) return FailRequest(scene);
    if (auto* cached = m_mgr.cache.Find(bundleName)) {
        cached->IsSceneBundle = true;  // It must stay cached until the scene ends.
        cached->Touch();               // records the time of this use
    }
    // Keep the file open for as long as the bundle is cached, since the scene may be loaded again.
    m_mgr.GetBundle(bundleName)->IsDependency = true;
    // Do nothing if a newer request has replaced this one, or if an earlier one is already loading the scene.
    if (IsRequested(scene) && !m_loading.contains(scene)) m_loading.emplace(scene, file->LoadScene(scene));
}

void SceneBundleGroup::OnSceneLoaded(const std::string& name) {
    if (!m_loading.erase(name)) return;                   // loaded by other code
    if (!IsRequested(name)) return Scenes::Unload(name);  // replaced, or cancelled by CancelRequest()
    auto onLoaded = std::exchange(m_request, std::nullopt)->onLoaded;
    Scenes::SetActive(name);
    onLoaded();
}

void SceneBundleGroup::Update() {
    // OnSceneLoaded() removes a scene from m_loading before `done` is set, so a scene that is done is broken.
    // The loop uses a copy, since it changes m_loading.
    for (auto& [name, load] : std::map(m_loading))
        if (load->done && m_loading.erase(name)) FailRequest(name);
}

void SceneBundleGroup::FailRequest(const std::string& name) {
    if (!IsRequested(name)) return;
    m_request.reset();
    // After this event, the player must log in again.
    EngineCoreEvents::BridgeEvent::OnAssetBroken(name);
}

}  // namespace EngineCore
