#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "events/SafeAction.h"
#include "platform/assets/Bundle.h"

namespace EngineCore {

class ResourceMgr;

// Loads one scene at a time. A new request replaces the one before, whose scene is
// unloaded as soon as it has loaded.
class SceneBundleGroup {
public:
    explicit SceneBundleGroup(ResourceMgr& mgr) : m_mgr(mgr) {}

    // Makes the scene the active one, then calls back before any of its objects has started. If the scene is
    // missing or broken, raises BridgeEvent::OnAssetBroken instead.
    void GetScene(const std::string& name, const SafeAction<>& loaded);
    void CancelRequest() { m_wanted.reset(); }
    void OnSceneLoaded(const std::string& name);
    void Update();

private:
    void OnLoadAssetBundle(const std::string& name, const std::string& bundle,
                           const std::shared_ptr<Platform::Bundle>& file);
    void FailRequest(const std::string& name);

    ResourceMgr& m_mgr;
    struct Wanted {
        std::string name;
        SafeAction<> loaded;
    };
    std::optional<Wanted> m_wanted;
    std::map<std::string, std::shared_ptr<Platform::AssetLoad>> m_loading;  // by scene name
};

}  // namespace EngineCore
