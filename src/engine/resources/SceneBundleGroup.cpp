#include "engine/resources/SceneBundleGroup.h"

#include "engine/resources/ResourceMgr.h"
#include "events/BridgeEvent.h"
#include "platform/Log.h"
#include "platform/Scene.h"

namespace EngineCore {

using namespace Platform;

// Loads one requested scene at a time from its bundle, a file with assets and scenes, and makes it active.
// Parts of ResourceMgr: `abg` (AssetBundleGroup) loads bundles, and `cache` keeps the loaded ones.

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
        cached->IsSceneBundle = true;  // The cache keeps the bundle until the scene ends.
        cached->Touch();               // records the time of this use
    }
    // GetBundle() returns the bundle's description. IsDependency keeps the file open, even after the scene.
    m_mgr.GetBundle(bundleName)->IsDependency = true;
    // A newer request may have replaced this one. If the scene is already loading, don't load it again:
    // OnSceneLoaded() will answer this request.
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
    // OnSceneLoaded() removes each scene that has loaded. So a scene is broken if its load is done and it is
    // still in m_loading. The loop uses a copy, since it changes m_loading.
    for (auto& [name, load] : std::map(m_loading))
        if (load->done && m_loading.erase(name)) FailRequest(name);
}

void SceneBundleGroup::FailRequest(const std::string& name) {
    if (!IsRequested(name)) return;
    m_request.reset();
    // Ends the player's session. Raised for a missing scene, too.
    EngineCoreEvents::BridgeEvent::OnAssetBroken(name);
}

}  // namespace EngineCore
