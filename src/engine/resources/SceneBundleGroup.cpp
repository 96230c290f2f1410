#include "engine/resources/SceneBundleGroup.h"

#include "engine/resources/ResourceMgr.h"
#include "events/BridgeEvent.h"
#include "platform/Log.h"
#include "platform/Scene.h"

namespace EngineCore {

using namespace Platform;

// A bundle is a file with assets and scenes. Parts of ResourceMgr:
//   rim: finds the bundle of an asset or a scene
//   rbl: finds the description of a bundle
//   abg: loads bundles

void SceneBundleGroup::GetScene(const std::string& name, const SafeAction<>& onLoaded) {
    m_request = {name, onLoaded};  // replaces an earlier request
    auto bundleName = m_mgr.rim.GetBundleName(name);
    // Some scenes are listed with the extension.
    if (bundleName.empty()) bundleName = m_mgr.rim.GetBundleName(name + ".scene");
    if (bundleName.empty()) {
        DebugUtil::LogError("can not find scene: ", name);
        return FailRequest(name);
    }
    auto onBundle = [this, name](const std::string& loadedName, const std::shared_ptr<Bundle>& bundle) {
        OnLoadAssetBundle(name, loadedName, bundle);
    };
    // fileOnly: opens the bundle without loading its assets.
    m_mgr.abg.PreloadBundle(bundleName, Bind(onBundle), LoadPriority::MostPrior,
                            /*fileOnly=*/true);
}

void SceneBundleGroup::OnLoadAssetBundle(const std::string& name, const std::string& bundleName,
                                         const std::shared_ptr<Bundle>& bundle) {
    if (!bundle) return FailRequest(name);
    if (auto* cached = m_mgr.cache.Find(bundleName)) {
        cached->IsSceneBundle = true;
        cached->Touch();
    }
    m_mgr.rbl.GetBundle(bundleName)->IsDependency = true;  // makes the cache keep the file open
    // A newer request may have replaced this one. If the scene is still loading for an earlier request,
    // OnSceneLoaded() also answers this one.
    if (IsRequested(name) && !m_loading.contains(name)) m_loading.emplace(name, bundle->LoadScene(name));
}

void SceneBundleGroup::OnSceneLoaded(const std::string& name) {
    if (!m_loading.erase(name)) return;                   // loaded by other code
    if (!IsRequested(name)) return Scenes::Unload(name);  // The request was cancelled.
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
    EngineCoreEvents::BridgeEvent::OnAssetBroken(name);
}

}  // namespace EngineCore
