#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/resources/ResComponent.h"
#include "events/SafeAction.h"
#include "platform/assets/Bundle.h"

namespace EngineCore {

// Brings the last scene that was asked for, and only that. Others that are being built by then leave at once.
class SceneBundleGroup final : public ResComponent {
public:
    using ResComponent::ResComponent;

    // It becomes the active scene. The answer comes before any of its objects has started. Whoever asks for
    // one that can't be read hears of it at BridgeEvent::OnSceneBroken.
    void GetScene(const std::string& name, const SafeAction<>& loaded);
    void Withdraw() { m_wanted.reset(); }
    void OnSceneLoaded(const std::string& name);  // its objects are awake
    void Update() override;

private:
    void OnLoadAssetBundle(const std::string& name, const std::string& bundle,
                           const std::shared_ptr<Platform::Bundle>& file);
    void TellBroken(const std::string& name);

    struct Wanted {
        std::string name;
        SafeAction<> loaded;
    };
    std::optional<Wanted> m_wanted;
    std::map<std::string, std::shared_ptr<Platform::AssetLoad>> m_underWay;  // by name
};

}  // namespace EngineCore
