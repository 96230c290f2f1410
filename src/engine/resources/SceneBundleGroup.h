#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "events/SafeAction.h"
#include "platform/assets/Bundle.h"

namespace EngineCore {

class ResourceMgr;

// Loads scenes from bundles (files with assets). A new request cancels the previous one. Since loading can't
// be stopped, the scene of a cancelled request is unloaded as soon as it has loaded.
class SceneBundleGroup {
public:
    explicit SceneBundleGroup(ResourceMgr& mgr) : m_mgr(mgr) {}

    // Makes the scene the active one, then calls back before any of its objects has started. If the scene is
    // missing or broken, raises BridgeEvent::OnAssetBroken instead.
    void GetScene(const std::string& name, const SafeAction<>& onLoaded);
    void CancelRequest() { m_request.reset(); }
    void OnSceneLoaded(const std::string& name);  // call it for every scene that has loaded
    void Update();                                // fails the request if its scene is broken

private:
    // The file is null if the bundle can't be read.
    void OnLoadAssetBundle(const std::string& scene, const std::string& bundleName,
                           const std::shared_ptr<Platform::Bundle>& file);
    bool IsRequested(const std::string& name) const { return m_request && m_request->scene == name; }
    void FailRequest(const std::string& name);

    ResourceMgr& m_mgr;
    struct Request {
        std::string scene;
        SafeAction<> onLoaded;
    };
    std::optional<Request> m_request;  // empty once the scene has loaded, or if the request was cancelled
    // By scene name. Includes scenes of cancelled requests.
    std::map<std::string, std::shared_ptr<Platform::AssetLoad>> m_loading;
};

}  // namespace EngineCore
