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
    m_request = {name, onLoaded};
    auto bundle = m_mgr.rim.GetBundleName(name);
    // The bundle map can also list a scene with its file type.
    if (bundle.empty()) bundle = m_mgr.rim.GetBundleName(name + ".scene");
    if (bundle.empty()) {
        DebugUtil::LogError("can not find scene: ", name);
        return FailRequest(name);
    }
    auto onBundle = [this, name](const std::string& bundleName, const std::shared_ptr<Bundle>& file) {
        OnLoadAssetBundle(name, bundleName, file);
    };
    // The assets in the file are loaded when they are requested.
    m_mgr.abg.PreloadBundle(bundle, Bind(nullptr, onBundle), LoadPriority::MostPrior,
                            /*fileOnly=*/true);
}

void SceneBundleGroup::OnLoadAssetBundle(const std::string& name, const std::string& bundle,
                                         const std::shared_ptr<Bundle>& file) {
    if (!file) return FailRequest(name);
    if (auto* cached = m_mgr.cache.Find(bundle)) {
        cached->IsSceneBundle = true;
        cached->Touch();
    }
    m_mgr.rbl.GetBundle(bundle)->IsDependency = true;  // makes the cache keep the file open
    // The request may have been cancelled meanwhile. If the scene is still loading for an earlier request,
    // OnSceneLoaded() also answers this one.
    if (IsRequested(name) && !m_loading.contains(name)) m_loading.emplace(name, file->LoadScene(name));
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
