#pragma once
#include "engine/resources/KXEAssetBundleCacheManager.h"

namespace EngineCore {

// The door to what lies in bundles: answers at once with what is here, and lets everybody else wait.
class AssetBundleGroup {
public:
    using AssetCallback = KXEAssetBundleCacheManager::AssetCallback;
    using BundleCallback = KXEAssetBundleCacheManager::BundleCallback;
    explicit AssetBundleGroup(ResourceMgr& mgr) : m_mgr(mgr) {}

    void GetAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority);
    // By its own name, or that of an asset in it. It comes with all its assets, unless it is only a
    // dependency: those are loaded when somebody asks for them.
    void PreloadBundle(const std::string& name, const BundleCallback& callback, LoadPriority priority,
                       bool dependencyResource = false);
    void EnsureDependencies(const std::string& asset);

private:
    ResourceMgr& m_mgr;
};

}  // namespace EngineCore
