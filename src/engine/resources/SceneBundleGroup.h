#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "events/SafeAction.h"
#include "platform/assets/Bundle.h"

namespace EngineCore {

class ResourceMgr;

// Brings the last scene that was asked for, and only that. Others that are being built by then leave at once.
class SceneBundleGroup {
public:
    explicit SceneBundleGroup(ResourceMgr& mgr) : m_mgr(mgr) {}

    // It becomes the active scene. The answer comes before any of its objects has started. Whoever asks for
    // one that can't be read hears of it at BridgeEvent::OnAssetBroken.
    void GetScene(const std::string& name, const SafeAction<>& loaded);
    void Withdraw() { m_wanted.reset(); }
    void OnSceneLoaded(const std::string& name);  // its objects are awake
    void Update();

private:
    void OnLoadAssetBundle(const std::string& name, const std::string& bundle,
                           const std::shared_ptr<Platform::Bundle>& file);
    void TellBroken(const std::string& name);

    ResourceMgr& m_mgr;
    struct Wanted {
        std::string name;
        SafeAction<> loaded;
    };
    std::optional<Wanted> m_wanted;
    std::map<std::string, std::shared_ptr<Platform::AssetLoad>> m_underWay;  // by name
};

}  // namespace EngineCore
