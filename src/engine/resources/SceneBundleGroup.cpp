#include "engine/resources/SceneBundleGroup.h"

#include "engine/resources/ResourceMgr.h"
#include "events/BridgeEvent.h"
#include "platform/Log.h"
#include "platform/Scene.h"

namespace EngineCore {

using namespace Platform;

void SceneBundleGroup::GetScene(const std::string& name, const SafeAction<>& loaded) {
    m_wanted = {name, loaded};
    auto bundle = m_mgr.rim.GetBundleName(name);
    if (bundle.empty()) bundle = m_mgr.rim.GetBundleName(name + ".scene");
    if (bundle.empty()) {
        DebugUtil::LogError("can not find scene: ", name);
        return FailRequest(name);
    }
    auto begin = [this, name](const std::string& from, const std::shared_ptr<Bundle>& file) {
        OnLoadAssetBundle(name, from, file);
    };
    m_mgr.abg.PreloadBundle(bundle, Bind(nullptr, begin), LoadPriority::MostPrior, true);
}

void SceneBundleGroup::OnLoadAssetBundle(const std::string& name, const std::string& bundle,
                                         const std::shared_ptr<Bundle>& file) {
    if (!file) return FailRequest(name);
    if (auto* cached = m_mgr.cache.Find(bundle)) {
        cached->IsSceneBundle = true;
        cached->Touch();
    }
    m_mgr.rbl.GetBundle(bundle)->IsDependency = true;
    if (m_wanted && m_wanted->name == name && !m_loading.contains(name))
        m_loading.emplace(name, file->LoadScene(name));
}

void SceneBundleGroup::OnSceneLoaded(const std::string& name) {
    if (!m_loading.erase(name)) return;  // loaded by other code
    if (!m_wanted || m_wanted->name != name) return Scenes::Unload(name);
    auto loaded = std::exchange(m_wanted, std::nullopt)->loaded;
    Scenes::SetActive(name);
    loaded();
}

void SceneBundleGroup::Update() {
    // A scene that has loaded successfully was removed by OnSceneLoaded().
    for (auto& [name, load] : std::map(m_loading))
        if (load->done && m_loading.erase(name)) FailRequest(name);
}

void SceneBundleGroup::FailRequest(const std::string& name) {
    if (!m_wanted || m_wanted->name != name) return;
    m_wanted.reset();
    EngineCoreEvents::BridgeEvent::OnAssetBroken(name);
}

}  // namespace EngineCore
