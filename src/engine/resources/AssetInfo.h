#pragma once
#include <string>

#include "engine/kernel/MemoryPool.h"
#include "platform/SceneObject.h"

namespace EngineCore {

// An asset of a cached bundle (a file with assets), and its use count. Users of a prefab get instances, never
// the prefab itself. Released instances are kept in a pool for reuse.
class AssetInfo {
public:
    using Asset = Platform::Ref<Platform::Object>;

    AssetInfo(std::string name, Asset asset) : mName(std::move(name)), m_asset(std::move(asset)) {}

    const std::string& Name() const { return mName; }
    int64_t Size() const;                              // of decoded pixels or samples, in bytes
    bool AssetValid() const { return bool(m_asset); }  // false after ReleaseAsset(), or if loading failed
    // Whether each user gets an instance of its own.
    bool NeedInstance() const { return GetNeedInstance(m_asset.Get()); }
    size_t PoolCount() const { return objectPool.Count(); }

    Asset GetAsset();  // counts a use, which must end with ReleaseAssetReference()
    // Unchanged instances return to the pool, as they are equal to new ones. Changed instances are destroyed.
    void ReleaseAssetReference(const Asset& asset);
    void ResetUseCount() { mReference = 0; }  // for prefabs, whose instances end with the scene

    // Destroys pooled instances: the whole pool, or those beyond OptimalCacheSize.
    void ReleaseRedudantAsset(bool releaseAll);
    // Drops the asset and the pool. Instances in use stay. The next request loads the asset again.
    void ReleaseAsset();
    void SetAsset(const Asset& asset) { m_asset = asset; }

    // Whether the asset can be dropped now. Fonts never can, and other assets only while they aren't in use.
    // When a scene ends (onLevel), use doesn't matter, but a prefab's component ResConfig can forbid it.
    bool CanRelease(bool onLevel) const;

private:
    static constexpr size_t OptimalCacheSize = 5, maxPoolSize = 30;  // in instances

    bool GetNeedInstance(Platform::Object* asset) const;

    std::string mName;
    Asset m_asset;
    int mReference = 0;  // number of users
    MemoryPool<Asset> objectPool{maxPoolSize};
};

}  // namespace EngineCore
