#include "engine/resources/KXEAssetBundleCacheManager.h"

#include <algorithm>

#include "engine/resources/ResourceMgr.h"
#include "platform/Log.h"

namespace EngineCore {

using namespace Platform;

// Answers requests: callbacks that wait for an asset or for a bundle (a file with assets). In each frame,
// Update() answers the requests whose assets are in `cache`. A missing asset is loaded in three steps:
//   1. Unless the file of its bundle is open, `glm` (KXELoaderMgr) opens it and calls OnLoadAssetBundle().
//   2. Assets are loaded from the file: all of them if the bundle is new to the cache, else the missing one.
//      Meanwhile, the bundle is in the list assetLoading.
//   3. CacheAssets() adds the loaded assets to `cache`.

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
    bool isIdle = assetLoading.empty() && assetLoadedCallbacks.empty() && m_mgr.glm.IsFree();
    if (isIdle) m_mgr.cache.CollectIfDue();  // frees memory that unused bundles take
}

// Answers each request whose asset is cached, and queues the other assets for loading. Callbacks may add and
// cancel requests. So the loop only clears finished requests, and they are removed after it.
void KXEAssetBundleCacheManager::InvokeAssetLoaded() {
    std::map<std::string, int> newInstances;  // in this frame, by asset name
    for (size_t i = 0; i < assetLoadedCallbacks.size(); ++i) {
        auto& waiting = assetLoadedCallbacks[i];
        if (!waiting.callback.IsCallable()) continue;
        auto* cachedAsset = m_mgr.cache.GetAssetInCache(waiting.asset);
        // An entry is invalid (empty) if its asset was removed from the cache, or couldn't be loaded before.
        if (!cachedAsset || !cachedAsset->AssetValid()) {
            QueueAsset(waiting.asset, waiting.priority);
            continue;
        }
        // Each request for a prefab gets an instance: a released one from the pool, or a new one. The number
        // of new instances of each prefab per frame is limited; the other requests wait.
        bool needsNewInstance = cachedAsset->NeedInstance() && cachedAsset->PoolCount() == 0;
        if (needsNewInstance && ++newInstances[waiting.asset] > MaximalInstantiationPerFrame) continue;
        auto request = std::exchange(waiting, {});
        // Guarded() logs exceptions, so that the other callbacks still run.
        Guarded("asset", [&] { request.callback(request.asset, cachedAsset->GetAsset()); });
    }
    std::erase_if(assetLoadedCallbacks, [](auto& request) { return !request.callback.IsCallable(); });
}

// Called in each frame until the asset has been loaded. AddLoader() and Queue() ignore repeated calls.
void KXEAssetBundleCacheManager::QueueAsset(const std::string& asset, LoadPriority priority) {
    auto& bundleName = m_mgr.GetBundleName(asset);
    if (bundleName.empty()) return FailRequests(asset);
    auto loadingBundle = std::find_if(assetLoading.begin(), assetLoading.end(),
                                      [&](auto& loading) { return loading.BundleName == bundleName; });
    if (loadingBundle == assetLoading.end()) {
        auto* cachedBundle = m_mgr.cache.Find(bundleName);
        bool isFileOpen = cachedBundle && cachedBundle->file;
        if (!isFileOpen) return m_mgr.glm.AddLoader(bundleName, priority, /*onlyOpenFile=*/false);
        loadingBundle = assetLoading.insert(loadingBundle, {bundleName, cachedBundle->file});
    }
    loadingBundle->Queue(asset);
}

// Called when `glm` has opened the file of a bundle. The file is null if it is missing or broken.
void KXEAssetBundleCacheManager::OnLoadAssetBundle(const Resource& resource) {
    auto& bundleName = resource.Name;
    auto& file = resource.AssetBundle;
    auto& description = *m_mgr.GetBundle(bundleName);  // lists the assets in the bundle
    auto* cachedBundle = m_mgr.cache.Find(bundleName);
    // True if no request needs the assets yet, only the file: for a scene in it, or for a dependent bundle.
    bool onlyOpenFile = resource.DependencyResource;
    if (!file) {
        // An asset can be in several bundles. GetBundleName() returns the one from which it is loaded.
        for (auto& asset : description.Assets)
            if (m_mgr.GetBundleName(asset) == bundleName) FailRequests(asset);
    } else if (cachedBundle) {
        cachedBundle->file = file;  // The cache had closed it, since the bundle wasn't used for a while.
    } else if (onlyOpenFile || file->HoldsScene()) {
        m_mgr.cache.CacheAssetBundle(description, file);  // Its assets are loaded when they are requested.
    } else {
        // Load all assets of the bundle. CacheAssets() then answers the requests for the bundle.
        auto& loadingBundle = assetLoading.emplace_back(AssetBundleAssetLoadingInfo{bundleName, file});
        for (auto& asset : description.Assets) loadingBundle.Queue(asset);
        return StartLoadAssets();
    }
    InvokeBundleLoaded(bundleName, file);
}

// Bundles whose assets are loaded at the same time. With a single one, worker threads idle and the start of
// the client takes 50 % longer. With all of them, hundreds of decoded images would be in memory at once.
static constexpr size_t MaximalLoadingAssetBundles = 6;

// Despite its name, `Requests` has the assets to load from a bundle. `load` is null until loading starts.
void KXEAssetBundleCacheManager::StartLoadAssets() {
    for (size_t i = 0; i < std::min(assetLoading.size(), MaximalLoadingAssetBundles); ++i)
        for (auto& [asset, load] : assetLoading[i].Requests)
            if (!load) {
                bool isSprite = asset.find('.') == asset.npos;  // sprites have names without a file type
                load = assetLoading[i].file->Load(asset, isSprite);
            }
}
bool KXEAssetBundleCacheManager::AssetBundleAssetLoadingInfo::AllDone() const {
    return std::all_of(Requests.begin(), Requests.end(), [](auto& entry) {
        auto& [asset, load] = entry;
        return load && load->done;
    });
}
bool KXEAssetBundleCacheManager::HasLoadingInfo(const std::string& bundleName) const {
    return std::any_of(assetLoading.begin(), assetLoading.end(),
                       [&](auto& loading) { return loading.BundleName == bundleName; });
}

void KXEAssetBundleCacheManager::CacheAssets(const AssetBundleAssetLoadingInfo& loaded) {
    auto* cachedBundle = m_mgr.cache.Find(loaded.BundleName);
    if (!cachedBundle)
        cachedBundle = &m_mgr.cache.CacheAssetBundle(*m_mgr.GetBundle(loaded.BundleName), loaded.file);
    for (auto& [asset, load] : loaded.Requests) cachedBundle->AddAsset(asset, load->asset);
    for (auto& [asset, load] : loaded.Requests)
        if (!load->asset) FailRequests(asset);
    InvokeBundleLoaded(loaded.BundleName, loaded.file);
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

}  // namespace EngineCore
