#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "events/SafeAction.h"
#include "platform/assets/Bundle.h"

namespace EngineCore {

// Brings the last scene that was asked for, and only that. Others that are being built by then leave at once.
class SceneBundleGroup {
public:
    // It comes once its bundle has.
    void GetScene(const std::string& name, const SafeAction<>& loaded);
    void Withdraw() { m_wanted.reset(); }
    // None: its file can't be read.
    void OnLoadAssetBundle(const std::string& name, const std::shared_ptr<Platform::Bundle>& file);
    // Its objects are awake, and none has started. It becomes the active scene.
    void OnLoaded(const std::string& name);
    void Update();

private:
    void TellBroken(const std::string& name);

    struct Wanted {
        std::string name;
        SafeAction<> loaded;
    };
    std::optional<Wanted> m_wanted;
    std::map<std::string, std::shared_ptr<Platform::AssetLoad>> m_underWay;  // by name
};

}  // namespace EngineCore
