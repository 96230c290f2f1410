#pragma once
#include <string>

#include "platform/SceneObject.h"

namespace EngineCore {

// One asset of a bundle, and who uses it. A prefab is never handed out itself: everybody gets a new copy, and
// one that comes back is done away with. Whoever had it may have changed anything about it.
class AssetInfo {
public:
    using Asset = Platform::Ref<Platform::Object>;

    AssetInfo(std::string name, Asset asset) : mName(std::move(name)), m_asset(std::move(asset)) {}

    const std::string& Name() const { return mName; }
    int64_t Size() const;                              // bytes of memory: of its pixels or its sound
    bool AssetValid() const { return bool(m_asset); }  // else it was let go of, or is broken
    bool NeedInstance() const { return GetNeedInstance(m_asset.Get()); }

    Asset GetAsset();
    void ReleaseAssetReference(const Asset& asset);
    void ForgetUses() { mReference = 0; }

    // The asset itself, not its users' copies. It is loaded again when somebody asks for it.
    void ReleaseAsset() { m_asset = nullptr; }
    void SetAsset(const Asset& asset) { m_asset = asset; }

    // Nobody uses it; or, when a scene is left, its ResConfig says so.
    bool CanRelease(bool onLevel) const;

private:
    bool GetNeedInstance(Platform::Object* asset) const;

    std::string mName;
    Asset m_asset;
    int mReference = 0;
};

}  // namespace EngineCore
