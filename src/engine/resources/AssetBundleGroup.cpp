#include "engine/resources/AssetBundleGroup.h"

#include "engine/resources/ResourceMgr.h"
#include "platform/Log.h"

namespace EngineCore {

// Entry point for requests of assets and bundles (files with assets). It calls back at once if the cache has
// what is requested. Otherwise it passes the request on to other parts of ResourceMgr:
//   cacheMgr: queues requests, loads the assets into the cache, and then calls back
//   glm: the KXELoaderMgr, which reads bundle files

void AssetBundleGroup::GetAsset(const std::string& name, const AssetCallback& callback,
                                LoadPriority priority) {
    auto* cached = m_mgr.cache.GetAssetInCache(name);
    bool isLoaded = cached && cached->AssetValid();
    if (!isLoaded && m_mgr.GetBundleName(name).empty()) {
        if (!name.empty()) DebugUtil::LogError("can not find asset: ", name);
        return callback(name, {});
    }
    // Each user of a prefab gets an instance. If the pool has no released one, the request is queued, too,
    // since only one new instance of each prefab is created per frame.
    if (!isLoaded || (cached->NeedInstance() && cached->PoolCount() == 0))
        return m_mgr.cacheMgr.AddCallbackToDic(name, callback, priority);
    // GetAsset() counts a use of the asset. If the callback has no receiver, nothing would end this use.
    if (callback.IsCallable()) callback(name, cached->GetAsset());
}

// Loads a bundle with its assets or, with onlyOpenFile, just opens its file. The callback gets the open file.
// Without onlyOpenFile, null doesn't always mean failure: the assets can be cached without the file.
void AssetBundleGroup::PreloadBundle(const std::string& bundleOrAsset, const BundleCallback& callback,
                                     LoadPriority priority, bool onlyOpenFile) {
    bool isBundle = m_mgr.GetBundle(bundleOrAsset);
    auto bundle = isBundle ? bundleOrAsset : m_mgr.GetBundleName(bundleOrAsset);
    if (bundle.empty()) {
        DebugUtil::LogError("Cannot find asset:", bundleOrAsset);
        return callback(bundleOrAsset, {});
    }
    auto* cached = m_mgr.cache.Find(bundle);
    if (cached && (cached->file || !onlyOpenFile)) return callback(bundle, cached->file);
    m_mgr.cacheMgr.AddCallbackToDic(bundle, callback);
    // For a bundle, cacheMgr only keeps the callback. So request its file, too, unless cacheMgr is already
    // loading the assets in it (HasLoadingInfo).
    if (!m_mgr.cacheMgr.HasLoadingInfo(bundle)) m_mgr.glm.AddLoader(bundle, priority, onlyOpenFile);
}

void AssetBundleGroup::EnsureDependencies(const std::string& asset) {
    auto* bundle = m_mgr.GetBundle(m_mgr.GetBundleName(asset));
    if (!bundle) return;
    for (auto& dependency : bundle->Dependencies) PreloadBundle(dependency, {}, LoadPriority::Default);
}

}  // namespace EngineCore
