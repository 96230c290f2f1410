#include "engine/resources/AssetBundleGroup.h"

#include "engine/resources/ResourceMgr.h"
#include "platform/Log.h"

namespace EngineCore {

// Entry point for requests of assets and bundles (files with assets). Answers at once if the cache has what
// is requested. Otherwise, AddCallbackToDic() queues the request in cacheMgr (KXEAssetBundleCacheManager),
// which calls back after two steps:
//   1. glm (KXELoaderMgr) opens the file of the bundle. For an asset, cacheMgr starts this step itself; for a
//      bundle, PreloadBundle() must start it with AddLoader().
//   2. cacheMgr loads assets from the file into the cache.

void AssetBundleGroup::GetAsset(const std::string& name, const AssetCallback& callback,
                                LoadPriority priority) {
    auto* cached = m_mgr.cache.GetAssetInCache(name);
    bool isLoaded = cached && cached->AssetValid();
    if (!isLoaded && m_mgr.GetBundleName(name).empty()) {
        if (!name.empty()) DebugUtil::LogError("can not find asset: ", name);
        return callback(name, {});
    }
    // Each user of a prefab gets an instance. If the pool has no released one, cacheMgr creates it in a later
    // frame: many new instances at once would make a frame long.
    bool needsNewInstance = isLoaded && cached->NeedInstance() && cached->PoolCount() == 0;
    if (!isLoaded || needsNewInstance) return m_mgr.cacheMgr.AddCallbackToDic(name, callback, priority);
    // GetAsset() counts a use, which the code that gets the asset must end. If the callback is empty or its
    // receiver was destroyed, calling it does nothing, and the asset would stay in use.
    if (callback.IsCallable()) callback(name, cached->GetAsset());
}

// Loads a bundle with its assets. The callback gets the open file, or null after an error. It also gets null
// if the cache still has the assets but has closed the file. Callers that need the file itself set
// onlyOpenFile: this opens the file again if necessary, and loads no assets.
void AssetBundleGroup::PreloadBundle(const std::string& bundleOrAsset, const BundleCallback& callback,
                                     LoadPriority priority, bool onlyOpenFile) {
    bool isBundle = m_mgr.GetBundle(bundleOrAsset);
    auto bundleName = isBundle ? bundleOrAsset : m_mgr.GetBundleName(bundleOrAsset);
    if (bundleName.empty()) {
        DebugUtil::LogError("Cannot find asset:", bundleOrAsset);
        return callback(bundleOrAsset, {});
    }
    // A bundle in the cache counts as loaded: assets that it still lacks are loaded when they are requested.
    auto* cached = m_mgr.cache.Find(bundleName);
    if (cached && (cached->file || !onlyOpenFile)) return callback(bundleName, cached->file);
    m_mgr.cacheMgr.AddCallbackToDic(bundleName, callback);
    // Start step 1, unless step 2 has begun. If step 1 is running, AddLoader() doesn't start it again.
    bool isInStep2 = m_mgr.cacheMgr.HasLoadingInfo(bundleName);
    if (!isInStep2) m_mgr.glm.AddLoader(bundleName, priority, onlyOpenFile);
}

void AssetBundleGroup::EnsureDependencies(const std::string& asset) {
    auto* bundle = m_mgr.GetBundle(m_mgr.GetBundleName(asset));
    if (!bundle) return;
    for (auto& dependency : bundle->Dependencies) PreloadBundle(dependency, {}, LoadPriority::Default);
}

}  // namespace EngineCore
