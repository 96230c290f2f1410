#pragma once
#include <string>

#include "platform/SceneObject.h"

namespace EngineCore {

// One asset of a bundle, and who uses it. A prefab is never handed out itself: everybody gets a new copy, and
// one that comes back is done away with. Whoever had it may have changed anything about it.
class AssetInfo {
public:
    using Asset = Platform::Ref<Platform::Object>;

    AssetInfo(std::string name, Asset asset) : m_name(std::move(name)), m_asset(std::move(asset)) {}

    const std::string& Name() const { return m_name; }
    int64_t Size() const;                              // bytes of memory: of its pixels or its sound
    bool AssetValid() const { return bool(m_asset); }  // else it was let go of, or is broken
    bool NeedInstance() const { return IsCopied(m_asset.Get()); }

    Asset GetAsset();
    void ReleaseAssetReference(const Asset& asset);
    void ForgetUses() { m_uses = 0; }  // what was handed out went with its scene

    // The asset itself, not its users' copies. It is loaded again when somebody asks for it.
    void ReleaseAsset() { m_asset = nullptr; }
    void SetAsset(const Asset& asset) { m_asset = asset; }

    // Nobody uses it; or, when a scene is left, its ResConfig says so.
    bool CanRelease(bool onLevel) const;

private:
    bool IsCopied(Platform::Object* asset) const;

    std::string m_name;
    Asset m_asset;
    int m_uses = 0;
};

}  // namespace EngineCore
