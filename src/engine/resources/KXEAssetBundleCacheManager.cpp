#include "engine/resources/KXEAssetBundleCacheManager.h"

#include <algorithm>

#include "engine/resources/ResourceMgr.h"
#include "platform/Log.h"

namespace EngineCore {

using namespace Platform;

// Parts of ResourceMgr (m_mgr): `rim` finds the bundle of an asset, `rbl` the description of a bundle, and
// `glm` reads bundle files.

// Bundles whose assets are loaded at the same time. With a single one, worker threads idle and the start of
// the client takes 50 % longer. With all of them, hundreds of decoded images would be in memory at once.
static constexpr size_t MaximalLoadingAssetBundles = 6;

void KXEAssetBundleCacheManager::AddCallbackToDic(const std::string& asset, const AssetCallback& callback,
                                                  LoadPriority priority) {
    auto firstWithLowerPriority = std::find_if(assetLoadedCallbacks.begin(), assetLoadedCallbacks.end(),
                                               [&](auto& request) { return request.priority < priority; });
    assetLoadedCallbacks.insert(firstWithLowerPriority, {asset, callback, callback.Receiver(), priority});
}
void KXEAssetBundleCacheManager::AddCallbackToDic(const std::string& bundle, const BundleCallback& callback) {
    bundleLoadedCallbacks[bundle].emplace_back(callback, callback.Receiver());
}
void KXEAssetBundleCacheManager::RemoveAssetLoadCallback(const std::string& asset,
                                                         const AssetCallback& callback) {
    for (auto& request : assetLoadedCallbacks)
        if (request.asset == asset && request.callback == callback) {
            request = {};
            return;
        }
}

bool KXEAssetBundleCacheManager::HasLoadingInfo(const std::string& bundle) const {
    return std::any_of(assetLoading.begin(), assetLoading.end(),
                       [&](auto& info) { return info.BundleName == bundle; });
}
bool KXEAssetBundleCacheManager::AssetBundleAssetLoadingInfo::AllDone() const {
    return std::all_of(Requests.begin(), Requests.end(), [](auto& request) {
        auto& load = request.second;
        return load && load->done;
    });
}

void KXEAssetBundleCacheManager::LoadAsset(const std::string& asset, LoadPriority priority) {
    auto& bundle = m_mgr.rim.GetBundleName(asset);
    if (bundle.empty()) return FailRequests(asset);
    auto loading = std::find_if(assetLoading.begin(), assetLoading.end(),
                                [&](auto& info) { return info.BundleName == bundle; });
    if (loading == assetLoading.end()) {
        auto* cached = m_mgr.cache.Find(bundle);
        if (!cached || !cached->file)
            return m_mgr.glm.AddLoader(bundle, priority, /*dependencyResource=*/false);
        loading = assetLoading.insert(loading, {bundle, cached->file});
    }
    loading->Requests.try_emplace(asset);
}

void KXEAssetBundleCacheManager::OnLoadAssetBundle(const Resource& resource) {
    auto& bundle = resource.Name;
    auto& file = resource.AssetBundle;
    auto& info = *m_mgr.rbl.GetBundle(bundle);
    auto* cached = m_mgr.cache.Find(bundle);
    if (!file) {
        // Assets that are also in another bundle may be requested from there.
        for (auto& asset : info.Assets)
            if (m_mgr.rim.GetBundleName(asset) == bundle) FailRequests(asset);
    } else if (cached) {
        cached->file = file;  // It had been closed, and a request needs an asset from it.
    } else if (resource.DependencyResource || file->HoldsScene()) {
        // Its assets are loaded on request, so that a request for one of them needn't wait for all.
        m_mgr.cache.CacheAssetBundle(info, file);
    } else {
        auto& loading = assetLoading.emplace_back(AssetBundleAssetLoadingInfo{bundle, file});
        for (auto& asset : info.Assets) loading.Requests.try_emplace(asset);
        return StartLoadAssets();
    }
    InvokeBundleLoaded(bundle, file);
}

void KXEAssetBundleCacheManager::StartLoadAssets() {
    for (size_t i = 0; i < std::min(assetLoading.size(), MaximalLoadingAssetBundles); ++i)
        for (auto& [asset, load] : assetLoading[i].Requests)
            if (!load) {
                bool isSprite = asset.find('.') == asset.npos;  // sprites have names without a file type
                load = assetLoading[i].file->Load(asset, isSprite);
            }
}

void KXEAssetBundleCacheManager::OnGotAssets(const AssetBundleAssetLoadingInfo& info) {
    auto* cached = m_mgr.cache.Find(info.BundleName);
    if (!cached) cached = &m_mgr.cache.CacheAssetBundle(*m_mgr.rbl.GetBundle(info.BundleName), info.file);
    for (auto& [asset, load] : info.Requests) cached->AddAsset(asset, load->asset);
    for (auto& [asset, load] : info.Requests)
        if (!load->asset) FailRequests(asset);
    InvokeBundleLoaded(info.BundleName, info.file);
}

// Calls back for each request whose asset has loaded, and starts to load the others. Callbacks may add and
// cancel requests: answered and cancelled ones are only cleared within the loop, and removed after it.
void KXEAssetBundleCacheManager::InvokeAssetLoaded() {
    std::map<std::string, int> newInstances;  // in this frame, by asset name
    for (size_t i = 0; i < assetLoadedCallbacks.size(); ++i) {
        auto& queued = assetLoadedCallbacks[i];
        if (!queued.callback.HasReceiver()) continue;
        auto* info = m_mgr.cache.GetAssetInCache(queued.asset);
        if (!info || !info->AssetValid()) {
            LoadAsset(queued.asset, queued.priority);
            continue;
        }
        // Each user of a prefab gets an instance: a released one from the pool, or a new one.
        bool needsNewInstance = info->NeedInstance() && info->PoolCount() == 0;
        if (needsNewInstance && ++newInstances[queued.asset] > MaximalInstantiationPerFrame) continue;
        auto request = std::exchange(queued, {});
        // Guarded() logs exceptions, so that the other callbacks still run.
        Guarded("asset", [&] { request.callback(request.asset, info->GetAsset()); });
    }
    std::erase_if(assetLoadedCallbacks, [](auto& request) { return !request.callback.HasReceiver(); });
}
// Calls back without an asset, for all requests of this name. The name is a copy, since it may belong to a
// request that is cleared here.
void KXEAssetBundleCacheManager::FailRequests(std::string asset) {
    std::vector<AssetRequest> failed;  // called after the loop, since they may add requests
    for (auto& request : assetLoadedCallbacks)
        if (request.asset == asset) failed.push_back(std::exchange(request, {}));
    for (auto& request : failed) Guarded("asset", [&] { request.callback(request.asset, {}); });
}
void KXEAssetBundleCacheManager::InvokeBundleLoaded(const std::string& bundle,
                                                    const std::shared_ptr<Bundle>& file) {
    if (auto waiting = bundleLoadedCallbacks.extract(bundle))
        for (auto& [callback, receiver] : waiting.mapped())
            Guarded("bundle", [&] { callback(bundle, file); });
}

void KXEAssetBundleCacheManager::Update() {
    for (size_t i = 0; i < assetLoading.size();) {
        if (!assetLoading[i].AllDone()) {
            ++i;
            continue;
        }
        auto info = std::move(assetLoading[i]);
        assetLoading.erase(assetLoading.begin() + static_cast<ptrdiff_t>(i));
        OnGotAssets(info);
    }
    InvokeAssetLoaded();
    StartLoadAssets();
    if (assetLoading.empty() && assetLoadedCallbacks.empty() && m_mgr.glm.IsFree())
        m_mgr.cache.CollectIfDue();
}

}  // namespace EngineCore
