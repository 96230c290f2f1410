#pragma once
#include "engine/resources/KXEAssetBundleCacheManager.h"
#include "engine/resources/ResTypeGroup.h"

namespace EngineCore {

// The assets of the bundles. Knows for each request whether the cache has it, whether its bundle is on its
// way, or whether that must be fetched.
class AssetBundleGroup final : public ResTypeGroup {
public:
    using AssetCallback = KXEAssetBundleCacheManager::AssetCallback;
    using BundleCallback = KXEAssetBundleCacheManager::BundleCallback;
    explicit AssetBundleGroup(ResourceMgr& owner) : ResTypeGroup(owner), CacheManager(owner) {}

    KXEAssetBundleCacheManager CacheManager;
    KXEAssetBundleCache& Cache() { return CacheManager.Cache; }

    void GetAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority);
    void LoadAsset(const std::string& name, LoadPriority priority);  // for those who wait for it
    // By its own name, or that of an asset in it. It comes with all its assets, unless it is only a
    // dependency: those are loaded when somebody asks for them.
    void PreloadBundle(const std::string& name, const BundleCallback& callback, LoadPriority priority,
                       bool dependencyResource = false);
    void EnsureDependencies(const std::string& asset);
    void Update() override { CacheManager.Update(); }
    void OnLeaveScene() override { CacheManager.ReleaseAssetbundleOnLevelLoad(); }

private:
    void Download(const std::string& bundle, LoadPriority priority, bool dependencyResource);
    void OnLoadWWW(const Resource& resource) override;
};

}  // namespace EngineCore
