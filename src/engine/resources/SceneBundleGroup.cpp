#include "engine/resources/SceneBundleGroup.h"

#include "events/BridgeEvent.h"
#include "platform/Scene.h"

namespace EngineCore {

using namespace Platform;

void SceneBundleGroup::GetScene(const std::string& name, const SafeAction<>& loaded) {
    m_wanted = {name, loaded};
}

void SceneBundleGroup::OnLoadAssetBundle(const std::string& name, const std::shared_ptr<Bundle>& file) {
    if (!file) return TellBroken(name);
    if (m_wanted && m_wanted->name == name && !m_underWay.contains(name))
        m_underWay.emplace(name, file->LoadScene(name));
}

void SceneBundleGroup::OnLoaded(const std::string& name) {
    if (!m_underWay.erase(name)) return;  // somebody else's
    if (!m_wanted || m_wanted->name != name) return Scenes::Unload(name);
    auto loaded = std::exchange(m_wanted, std::nullopt)->loaded;
    Scenes::SetActive(name);
    loaded();
}

void SceneBundleGroup::Update() {
    // One that is done and didn't come is broken.
    for (auto& [name, load] : std::map(m_underWay))
        if (load->done && m_underWay.erase(name)) TellBroken(name);
}

void SceneBundleGroup::TellBroken(const std::string& name) {
    if (!m_wanted || m_wanted->name != name) return;
    m_wanted.reset();
    EngineCoreEvents::BridgeEvent::OnSceneBroken(name);
}

}  // namespace EngineCore
