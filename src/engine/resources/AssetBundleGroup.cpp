#include "engine/resources/AssetBundleGroup.h"

#include "engine/resources/ResourceMgr.h"
#include "platform/Log.h"

namespace EngineCore {

// A bundle is a file with assets. Parts of ResourceMgr:
//   cache: the loaded assets and bundles
//   glm: the KXELoaderMgr, which reads bundle files
//   cacheMgr: the queue of requests. It loads requested assets, but for bundles it only keeps the callbacks.

void AssetBundleGroup::GetAsset(const std::string& name, const AssetCallback& callback,
                                LoadPriority priority) {
    auto* info = m_mgr.cache.GetAssetInCache(name);
    bool isLoaded = info && info->AssetValid();
    if (!isLoaded && m_mgr.GetBundleName(name).empty()) {
        if (!name.empty()) DebugUtil::LogError("can not find asset: ", name);
        return callback(name, {});
    }
    // Prefabs without a pooled instance also wait in the queue, which creates one instance per frame.
    if (!isLoaded || (info->NeedInstance() && info->PoolCount() == 0))
        return m_mgr.cacheMgr.AddCallbackToDic(name, callback, priority);
    // info->GetAsset() counts a use of the asset. If the callback has no receiver, nothing would release the
    // asset again.
    if (callback.IsCallable()) callback(name, info->GetAsset());
}

// The name is that of a bundle or of an asset in it. The callback gets the bundle's open file. Null doesn't
// mean that the bundle is missing: the cache can have its assets without the file.
void AssetBundleGroup::PreloadBundle(const std::string& name, const BundleCallback& callback,
                                     LoadPriority priority, bool onlyOpenFile) {
    bool isBundleName = m_mgr.GetBundle(name);
    auto bundle = isBundleName ? name : m_mgr.GetBundleName(name);
    if (bundle.empty()) {
        DebugUtil::LogError("Cannot find asset:", name);
        return callback(name, {});
    }
    // The cache closes the files of unused bundles, but keeps their assets. With onlyOpenFile, the caller
    // needs the file, so it is opened again.
    auto* cached = m_mgr.cache.Find(bundle);
    if (cached && (cached->file || !onlyOpenFile)) return callback(bundle, cached->file);
    m_mgr.cacheMgr.AddCallbackToDic(bundle, callback);
    if (!m_mgr.cacheMgr.HasLoadingInfo(bundle)) m_mgr.glm.AddLoader(bundle, priority, onlyOpenFile);
}

void AssetBundleGroup::EnsureDependencies(const std::string& asset) {
    auto* bundle = m_mgr.GetBundle(m_mgr.GetBundleName(asset));
    if (!bundle) return;
    for (auto& dependency : bundle->Dependencies) PreloadBundle(dependency, {}, LoadPriority::Default);
}

}  // namespace EngineCore
