#include "engine/resources/SceneBundleGroup.h"

#include "engine/resources/ResourceMgr.h"
#include "events/BridgeEvent.h"
#include "platform/Log.h"
#include "platform/Scene.h"

namespace EngineCore {

using namespace Platform;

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
    // With dependencyResource, the bundle's other assets aren't loaded until they are requested.
    m_mgr.abg.PreloadBundle(bundle, Bind(nullptr, onBundle), LoadPriority::MostPrior,
                            /*dependencyResource=*/true);
}

void SceneBundleGroup::OnLoadAssetBundle(const std::string& name, const std::string& bundle,
                                         const std::shared_ptr<Bundle>& file) {
    if (!file) return FailRequest(name);
    if (auto* cached = m_mgr.cache.Find(bundle)) {
        cached->IsSceneBundle = true;
        cached->Touch();
    }
    m_mgr.rbl.GetBundle(bundle)->IsDependency = true;  // keeps the file open
    if (IsRequested(name) && !m_loading.contains(name)) m_loading.emplace(name, file->LoadScene(name));
}

void SceneBundleGroup::OnSceneLoaded(const std::string& name) {
    if (!m_loading.erase(name)) return;  // loaded by other code
    if (!IsRequested(name)) return Scenes::Unload(name);
    auto onLoaded = std::exchange(m_request, std::nullopt)->onLoaded;
    Scenes::SetActive(name);
    onLoaded();
}

void SceneBundleGroup::Update() {
    // A scene that is done and still in the list is broken: OnSceneLoaded() removes the others. Loops over a
    // copy, since the list changes.
    for (auto& [name, load] : std::map(m_loading))
        if (load->done && m_loading.erase(name)) FailRequest(name);
}

void SceneBundleGroup::FailRequest(const std::string& name) {
    if (!IsRequested(name)) return;
    m_request.reset();
    EngineCoreEvents::BridgeEvent::OnAssetBroken(name);
}

}  // namespace EngineCore
