#include "engine/resources/AssetBundleGroup.h"

#include "engine/resources/ResourceMgr.h"
#include "platform/Log.h"

namespace EngineCore {

using Platform::Log;

void AssetBundleGroup::GetAsset(const std::string& name, const AssetCallback& callback,
                                LoadPriority priority) {
    if (Cache().HasLoadedAsset(name)) return CacheManager.GetAssetInCache(name, callback, priority);
    if (Mgr.GetBundleName(name).empty()) {
        Log::Error("can not find asset: ", name);
        return callback(name, {});
    }
    CacheManager.AddCallbackToDic(name, callback, priority);
    LoadAsset(name, priority);
}

void AssetBundleGroup::LoadAsset(const std::string& name, LoadPriority priority) {
    auto bundle = Mgr.GetBundleName(name);
    if (CacheManager.CheckAssetLoading(bundle, name)) return;
    auto* cached = Cache().Find(bundle);
    if (cached && cached->file) return CacheManager.DoEnqueuePending(bundle, cached->file);
    Download(bundle, priority, false);
}

void AssetBundleGroup::PreloadBundle(const std::string& name, const BundleCallback& callback,
                                     LoadPriority priority, bool dependencyResource) {
    auto bundle = Mgr.GetBundle(name) ? name : Mgr.GetBundleName(name);
    if (bundle.empty()) {
        Log::Error("Cannot find asset:", name);
        return callback(name, {});
    }
    // Assets do without their file, but not a scene.
    auto* cached = Cache().Find(bundle);
    if (cached && (cached->file || !dependencyResource)) return callback(bundle, cached->file);
    CacheManager.AddCallbackToDic(bundle, callback);
    if (!CacheManager.HasLoadingInfo(bundle)) Download(bundle, priority, dependencyResource);
}

void AssetBundleGroup::EnsureDependencies(const std::string& asset) {
    auto* info = Mgr.GetBundle(Mgr.GetBundleName(asset));
    if (!info) return;
    for (auto& dependency : info->Dependencies) PreloadBundle(dependency, {}, LoadPriority::Default);
}

void AssetBundleGroup::Download(const std::string& bundle, LoadPriority priority, bool dependencyResource) {
    if (!GetDownloadResource(bundle, priority))
        CreateResource(bundle, priority).DependencyResource = dependencyResource;
}

void AssetBundleGroup::OnLoadWWW(const Resource& resource) {
    ResTypeGroup::OnLoadWWW(resource);
    CacheManager.OnLoadAssetBundle(resource.Name, resource.Loader.AssetBundle(), resource.DependencyResource);
}

}  // namespace EngineCore
