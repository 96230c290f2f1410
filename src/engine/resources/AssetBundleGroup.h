#pragma once
#include "engine/resources/KXEAssetBundleCacheManager.h"

namespace EngineCore {

// Entry point for requests of assets and bundles. Answers at once if possible, or else queues the request.
class AssetBundleGroup {
public:
    using AssetCallback = KXEAssetBundleCacheManager::AssetCallback;
    using BundleCallback = KXEAssetBundleCacheManager::BundleCallback;
    explicit AssetBundleGroup(ResourceMgr& mgr) : m_mgr(mgr) {}

    void GetAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority);
    // Loads a bundle with all its assets. With onlyOpenFile, it only opens the file: then each asset is
    // loaded when it is requested.
    void PreloadBundle(const std::string& bundleOrAsset, const BundleCallback& callback,
                       LoadPriority priority, bool onlyOpenFile = false);
    // Preloads the bundles on which the asset's bundle depends.
    void EnsureDependencies(const std::string& asset);

private:
    ResourceMgr& m_mgr;
};

}  // namespace EngineCore
