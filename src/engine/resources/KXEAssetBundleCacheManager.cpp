#include "engine/resources/KXEAssetBundleCacheManager.h"

#include <algorithm>

#include "engine/resources/ResourceMgr.h"
#include "platform/Log.h"

namespace EngineCore {

using namespace Platform;

// A bundle is a file with assets. `glm` (KXELoaderMgr) reads these files, and `cache` keeps the assets. A
// request is a callback that waits for an asset or a bundle.

// Bundles whose assets are loaded at the same time. With a single one, worker threads idle and the start of
// the client takes 50 % longer. With all of them, hundreds of decoded images would be in memory at once.
static constexpr size_t MaximalLoadingAssetBundles = 6;

void KXEAssetBundleCacheManager::AddCallbackToDic(const std::string& asset, const AssetCallback& callback,
                                                  LoadPriority priority) {
    auto firstWithLowerPriority = std::find_if(assetLoadedCallbacks.begin(), assetLoadedCallbacks.end(),
                                               [&](auto& request) { return request.priority < priority; });
    // Storing the receiver keeps it alive until the call.
    assetLoadedCallbacks.insert(firstWithLowerPriority, {asset, callback, callback.Receiver(), priority});
}
void KXEAssetBundleCacheManager::AddCallbackToDic(const std::string& bundleName,
                                                  const BundleCallback& callback) {
    bundleLoadedCallbacks[bundleName].emplace_back(callback, callback.Receiver());
}
void KXEAssetBundleCacheManager::RemoveAssetLoadCallback(const std::string& asset,
                                                         const AssetCallback& callback) {
    for (auto& request : assetLoadedCallbacks)
        if (request.asset == asset && request.callback == callback) {
            request = {};  // not erased, since InvokeAssetLoaded() may be looping over the list
            return;
        }
}

bool KXEAssetBundleCacheManager::HasLoadingInfo(const std::string& bundleName) const {
    return std::any_of(assetLoading.begin(), assetLoading.end(),
                       [&](auto& loading) { return loading.BundleName == bundleName; });
}
bool KXEAssetBundleCacheManager::AssetBundleAssetLoadingInfo::AllDone() const {
    return std::all_of(Requests.begin(), Requests.end(), [](auto& entry) {
        auto& [asset, load] = entry;
        return load && load->done;
    });
}

// Called in each frame until the asset has loaded. If necessary, `glm` first opens the file of its bundle.
void KXEAssetBundleCacheManager::QueueAsset(const std::string& asset, LoadPriority priority) {
    auto& bundleName = m_mgr.GetBundleName(asset);
    if (bundleName.empty()) return FailRequests(asset);
    auto loading = std::find_if(assetLoading.begin(), assetLoading.end(),
                                [&](auto& other) { return other.BundleName == bundleName; });
    if (loading == assetLoading.end()) {
        auto* cached = m_mgr.cache.Find(bundleName);
        if (!cached || !cached->file)
            return m_mgr.glm.AddLoader(bundleName, priority, /*onlyOpenFile=*/false);
        loading = assetLoading.insert(loading, {bundleName, cached->file});
    }
    loading->Requests.try_emplace(asset);  // adds it to the assets that StartLoadAssets() loads
}

void KXEAssetBundleCacheManager::OnLoadAssetBundle(const Resource& resource) {
    auto& bundleName = resource.Name;
    auto& file = resource.AssetBundle;
    auto& description = *m_mgr.GetBundle(bundleName);
    auto* cached = m_mgr.cache.Find(bundleName);
    if (!file) {
        // An asset can be in several bundles. GetBundleName() returns the one from which it is loaded.
        for (auto& asset : description.Assets)
            if (m_mgr.GetBundleName(asset) == bundleName) FailRequests(asset);
    } else if (cached) {
        cached->file = file;  // The cache had closed it.
    } else if (resource.DependencyResource || file->HoldsScene()) {
        // Cache the open file without assets. DependencyResource is AddLoader()'s parameter onlyOpenFile.
        m_mgr.cache.CacheAssetBundle(description, file);
    } else {
        // Load all assets of the bundle. CacheAssets() then answers the requests for the bundle.
        auto& loading = assetLoading.emplace_back(AssetBundleAssetLoadingInfo{bundleName, file});
        for (auto& asset : description.Assets) loading.Requests.try_emplace(asset);
        return StartLoadAssets();
    }
    InvokeBundleLoaded(bundleName, file);
}

void KXEAssetBundleCacheManager::StartLoadAssets() {
    for (size_t i = 0; i < std::min(assetLoading.size(), MaximalLoadingAssetBundles); ++i)
        for (auto& [asset, load] : assetLoading[i].Requests)
            if (!load) {
                bool isSprite = asset.find('.') == asset.npos;  // sprites have names without a file type
                load = assetLoading[i].file->Load(asset, isSprite);
            }
}

void KXEAssetBundleCacheManager::CacheAssets(const AssetBundleAssetLoadingInfo& loaded) {
    auto* cached = m_mgr.cache.Find(loaded.BundleName);
    if (!cached) cached = &m_mgr.cache.CacheAssetBundle(*m_mgr.GetBundle(loaded.BundleName), loaded.file);
    for (auto& [asset, load] : loaded.Requests) cached->AddAsset(asset, load->asset);
    for (auto& [asset, load] : loaded.Requests)
        if (!load->asset) FailRequests(asset);
    InvokeBundleLoaded(loaded.BundleName, loaded.file);
}

// Calls back for each request whose asset has loaded, and queues the other assets for loading. Callbacks may
// add and cancel requests. So the loop only clears finished requests, and they are removed after it.
void KXEAssetBundleCacheManager::InvokeAssetLoaded() {
    std::map<std::string, int> newInstances;  // in this frame, by asset name
    for (size_t i = 0; i < assetLoadedCallbacks.size(); ++i) {
        auto& queued = assetLoadedCallbacks[i];
        if (!queued.callback.IsCallable()) continue;
        auto* cached = m_mgr.cache.GetAssetInCache(queued.asset);
        if (!cached || !cached->AssetValid()) {
            QueueAsset(queued.asset, queued.priority);
            continue;
        }
        // Each request for a prefab gets an instance: a released one from the pool, or a new one. The number
        // of new instances of each prefab per frame is limited; the other requests wait.
        bool needsNewInstance = cached->NeedInstance() && cached->PoolCount() == 0;
        if (needsNewInstance && ++newInstances[queued.asset] > MaximalInstantiationPerFrame) continue;
        auto request = std::exchange(queued, {});
        // Guarded() logs exceptions, so that the other callbacks still run.
        Guarded("asset", [&] { request.callback(request.asset, cached->GetAsset()); });
    }
    std::erase_if(assetLoadedCallbacks, [](auto& request) { return !request.callback.IsCallable(); });
}

// Calls back without an asset, for all requests for this asset. The parameter is a copy, since the caller's
// name may belong to a request that is cleared here.
void KXEAssetBundleCacheManager::FailRequests(std::string asset) {
    std::vector<AssetRequest> failed;  // called after the loop, since they may add requests
    for (auto& request : assetLoadedCallbacks)
        if (request.asset == asset) failed.push_back(std::exchange(request, {}));
    for (auto& request : failed) Guarded("asset", [&] { request.callback(request.asset, {}); });
}
void KXEAssetBundleCacheManager::InvokeBundleLoaded(const std::string& bundleName,
                                                    const std::shared_ptr<Bundle>& file) {
    if (auto waiting = bundleLoadedCallbacks.extract(bundleName))
        for (auto& [callback, receiver] : waiting.mapped())
            Guarded("bundle", [&] { callback(bundleName, file); });
}

void KXEAssetBundleCacheManager::Update() {
    for (size_t i = 0; i < assetLoading.size();) {
        if (!assetLoading[i].AllDone()) {
            ++i;
            continue;
        }
        auto loaded = std::move(assetLoading[i]);
        assetLoading.erase(assetLoading.begin() + static_cast<ptrdiff_t>(i));
        CacheAssets(loaded);
    }
    InvokeAssetLoaded();
    StartLoadAssets();
    if (assetLoading.empty() && assetLoadedCallbacks.empty() && m_mgr.glm.IsFree())
        m_mgr.cache.CollectIfDue();  // releases unused bundles if the cache is over its budget
}

}  // namespace EngineCore
