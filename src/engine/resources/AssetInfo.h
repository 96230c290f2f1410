#pragma once
#include <memory>
#include <string>

#include "platform/SceneObject.h"
#include "platform/assets/Bundle.h"

namespace EngineCore {

// One asset of a bundle, and who uses it. A prefab is never handed out itself: everybody gets a new copy, and
// one that comes back is done away with. Whoever had it may have changed anything about it.
class AssetInfo {
public:
    using Asset = Platform::Ref<Platform::Object>;
    using Load = std::shared_ptr<Platform::AssetLoad>;

    AssetInfo(std::string name, Load load) : m_name(std::move(name)), m_load(std::move(load)) {}

    const std::string& Name() const { return m_name; }
    bool IsLoaded() const { return m_load && m_load->done; }  // also when it turned out to be broken
    bool NeedInstance() const { return IsCopied(Original()); }

    Asset GetAsset();
    void ReleaseAssetReference(const Asset& asset);
    void ForgetUses() { m_uses = 0; }  // what was handed out went with its scene

    // The asset itself, not its users' copies. It is loaded again when somebody asks for it.
    void ReleaseAsset() { m_load = nullptr; }
    void Reload(Load load) { m_load = std::move(load); }

    bool CanRelease() const;         // nobody uses it
    bool CanReleaseOnLevel() const;  // when a scene is left, as its ResConfig says

private:
    bool IsCopied(Platform::Object* asset) const;
    Platform::Object* Original() const { return IsLoaded() ? m_load->asset.Get() : nullptr; }

    std::string m_name;
    Load m_load;  // none: dropped, or never asked for
    int m_uses = 0;
};

}  // namespace EngineCore
