#include "engine/resources/AssetBundleGroup.h"

#include "engine/resources/ResourceMgr.h"
#include "platform/Log.h"

namespace EngineCore {

// Entry point for requests of assets and bundles (files with assets). Answers at once if the cache has what
// is requested. Otherwise, other parts of ResourceMgr load it in two steps:
//   1. glm (KXELoaderMgr) opens the file of the bundle.
//   2. cacheMgr (KXEAssetBundleCacheManager) loads assets from it into the cache, and then calls back.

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
    // cached->GetAsset() counts a use. If the callback can't run, nothing would release the asset again.
    if (callback.IsCallable()) callback(name, cached->GetAsset());
}

// Loads a bundle with its assets or, with onlyOpenFile, only opens its file. The callback gets the open file.
// Null means failure or, without onlyOpenFile, that the cache has closed the file but still has the assets.
void AssetBundleGroup::PreloadBundle(const std::string& bundleOrAsset, const BundleCallback& callback,
                                     LoadPriority priority, bool onlyOpenFile) {
    bool isBundle = m_mgr.GetBundle(bundleOrAsset);
    auto bundle = isBundle ? bundleOrAsset : m_mgr.GetBundleName(bundleOrAsset);
    if (bundle.empty()) {
        DebugUtil::LogError("Cannot find asset:", bundleOrAsset);
        return callback(bundleOrAsset, {});
    }
    // A bundle in the cache counts as loaded: assets that it still lacks are loaded when they are requested.
    auto* cached = m_mgr.cache.Find(bundle);
    if (cached && (cached->file || !onlyOpenFile)) return callback(bundle, cached->file);
    m_mgr.cacheMgr.AddCallbackToDic(bundle, callback);
    // cacheMgr itself only starts step 1 for assets. For a bundle, start it here, unless step 2 has begun.
    bool isInStep2 = m_mgr.cacheMgr.HasLoadingInfo(bundle);
    if (!isInStep2) m_mgr.glm.AddLoader(bundle, priority, onlyOpenFile);
}

void AssetBundleGroup::EnsureDependencies(const std::string& asset) {
    auto* bundle = m_mgr.GetBundle(m_mgr.GetBundleName(asset));
    if (!bundle) return;
    for (auto& dependency : bundle->Dependencies) PreloadBundle(dependency, {}, LoadPriority::Default);
}

}  // namespace EngineCore
