#include "engine/resources/AssetBundleGroup.h"

#include "engine/resources/ResourceMgr.h"
#include "platform/Log.h"

namespace EngineCore {

void AssetBundleGroup::GetAsset(const std::string& name, const AssetCallback& callback,
                                LoadPriority priority) {
    auto* info = m_mgr.cache.GetAssetInCache(name);
    bool isHere = info && info->AssetValid();
    if (!isHere && m_mgr.rim.GetBundleName(name).empty()) {
        if (!name.empty()) DebugUtil::LogError("can not find asset: ", name);
        return callback(name, {});
    }
    // New instances are created one per frame.
    if (!isHere || (info->NeedInstance() && info->PoolCount() == 0))
        return m_mgr.cacheMgr.AddCallbackToDic(name, callback, priority);
    if (callback.HasReceiver()) callback(name, info->GetAsset());
}

void AssetBundleGroup::PreloadBundle(const std::string& name, const BundleCallback& callback,
                                     LoadPriority priority, bool dependencyResource) {
    auto bundle = m_mgr.rbl.GetBundle(name) ? name : m_mgr.rim.GetBundleName(name);
    if (bundle.empty()) {
        DebugUtil::LogError("Cannot find asset:", name);
        return callback(name, {});
    }
    // Loaded assets no longer need the bundle's file, but a scene does.
    auto* cached = m_mgr.cache.Find(bundle);
    if (cached && (cached->file || !dependencyResource)) return callback(bundle, cached->file);
    m_mgr.cacheMgr.AddCallbackToDic(bundle, callback);
    if (!m_mgr.cacheMgr.HasLoadingInfo(bundle)) m_mgr.glm.AddLoader(bundle, priority, dependencyResource);
}

void AssetBundleGroup::EnsureDependencies(const std::string& asset) {
    auto* bundle = m_mgr.rbl.GetBundle(m_mgr.rim.GetBundleName(asset));
    if (!bundle) return;
    for (auto& dependency : bundle->Dependencies) PreloadBundle(dependency, {}, LoadPriority::Default);
}

}  // namespace EngineCore
