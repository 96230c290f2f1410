#include "engine/resources/KXEAssetBundleCacheManager.h"

#include <algorithm>

#include "engine/resources/ResourceMgr.h"
#include "platform/Log.h"

namespace EngineCore {

using namespace Platform;

// One after another would leave workers idle: the start takes half as much time again.
static constexpr size_t MaximalLoadingAssetBundles = 6;

KXEAssetBundleCacheManager::KXEAssetBundleCacheManager(ResourceMgr& mgr) : Cache(mgr.rim), m_mgr(mgr) {}

void KXEAssetBundleCacheManager::AddCallbackToDic(const std::string& asset, const AssetCallback& callback,
                                                  LoadPriority priority) {
    m_assetLoadedCallbacks[asset].requests.push_back({callback, callback.Receiver(), priority});
}
void KXEAssetBundleCacheManager::AddCallbackToDic(const std::string& bundle, const BundleCallback& callback) {
    m_bundleLoadedCallbacks[bundle].emplace_back(callback, callback.Receiver());
}
void KXEAssetBundleCacheManager::RemoveAssetLoadCallback(const std::string& asset,
                                                         const AssetCallback& callback) {
    auto waiting = m_assetLoadedCallbacks.find(asset);
    if (waiting == m_assetLoadedCallbacks.end()) return;
    auto& requests = waiting->second.requests;
    auto found =
        std::find_if(requests.begin(), requests.end(), [&](auto& r) { return r.callback == callback; });
    if (found != requests.end()) requests.erase(found);
}

void KXEAssetBundleCacheManager::GetAssetInCache(const std::string& name, const AssetCallback& callback,
                                                 LoadPriority priority) {
    auto* info = Cache.GetAssetInCache(name);
    if (info->AssetValid() && !info->NeedInstance()) {
        if (callback.Reaches()) callback(name, info->GetAsset());
        return;
    }
    AddCallbackToDic(name, callback, priority);
    if (info->AssetValid())
        EnqueueInstantiateAsset(name);
    else
        m_mgr.abg.LoadAsset(name, priority);
}

void KXEAssetBundleCacheManager::AssetBundleAssetLoadingInfo::Request(const std::string& asset) {
    Requests.emplace_back(asset, file->Load(asset, asset.find('.') == asset.npos));
}
bool KXEAssetBundleCacheManager::AssetBundleAssetLoadingInfo::AllDone() const {
    return std::all_of(Requests.begin(), Requests.end(), [](auto& request) { return request.second->done; });
}

bool KXEAssetBundleCacheManager::HasLoadingInfo(const std::string& bundle) const {
    auto isIt = [&](auto& info) { return info.BundleName == bundle; };
    return std::any_of(m_assetLoading.begin(), m_assetLoading.end(), isIt) ||
           std::any_of(m_pendingBundle.begin(), m_pendingBundle.end(), isIt);
}
bool KXEAssetBundleCacheManager::CheckAssetLoading(const std::string& bundle, const std::string& asset) {
    for (auto& info : m_assetLoading) {
        if (info.BundleName != bundle) continue;
        auto& all = info.Requests;
        if (std::none_of(all.begin(), all.end(), [&](auto& request) { return request.first == asset; }))
            info.Request(asset);
    }
    return HasLoadingInfo(bundle);
}

std::vector<std::string> KXEAssetBundleCacheManager::WaitedFor(const std::string& bundle) const {
    std::vector<std::string> names;
    auto* cached = Cache.Find(bundle);
    for (auto& [name, waiting] : m_assetLoadedCallbacks) {
        if (waiting.requests.empty() || m_mgr.GetBundleName(name) != bundle) continue;
        auto* info = cached ? cached->Find(name) : nullptr;
        if (!info || !info->AssetValid()) names.push_back(name);
    }
    return names;
}

void KXEAssetBundleCacheManager::OnLoadAssetBundle(const std::string& bundle,
                                                   const std::shared_ptr<Bundle>& file,
                                                   bool dependencyResource) {
    if (file && !dependencyResource) return DoEnqueuePending(bundle, file);
    auto waited = WaitedFor(bundle);
    if (file) {
        auto* cached = Cache.Find(bundle);
        (cached ? *cached : Cache.CacheAssetBundle(*m_mgr.GetBundle(bundle), file)).file = file;
        if (!waited.empty()) DoEnqueuePending(bundle, file);
    } else {
        for (auto& name : waited) TellBroken(name);
    }
    InvokeBundleLoaded(bundle, file);
}

void KXEAssetBundleCacheManager::DoEnqueuePending(const std::string& bundle,
                                                  const std::shared_ptr<Bundle>& file) {
    m_pendingBundle.push_back({bundle, file});
    StartLoadAssets();
}

void KXEAssetBundleCacheManager::StartLoadAssets() {
    while (m_assetLoading.size() < MaximalLoadingAssetBundles && !m_pendingBundle.empty()) {
        auto info = std::move(m_pendingBundle.front());
        m_pendingBundle.pop_front();
        // Of a bundle that is here already only what somebody waits for is loaded.
        for (auto& asset : Cache.Find(info.BundleName) ? WaitedFor(info.BundleName)
                                                       : m_mgr.GetBundle(info.BundleName)->Assets)
            info.Request(asset);
        m_assetLoading.push_back(std::move(info));
    }
}

void KXEAssetBundleCacheManager::OnGotAssets(const AssetBundleAssetLoadingInfo& info) {
    auto* cached = Cache.Find(info.BundleName);
    if (!cached) cached = &Cache.CacheAssetBundle(*m_mgr.GetBundle(info.BundleName), info.file);
    cached->file = info.file;
    for (auto& [name, load] : info.Requests) cached->AddAsset(name, load->asset);
    for (auto& [name, load] : info.Requests)
        if (load->asset)
            EnqueueInstantiateAsset(name);
        else
            TellBroken(name);
    InvokeBundleLoaded(info.BundleName, info.file);
}

void KXEAssetBundleCacheManager::EnqueueInstantiateAsset(const std::string& name) {
    auto waiting = m_assetLoadedCallbacks.find(name);
    if (waiting == m_assetLoadedCallbacks.end() || std::exchange(waiting->second.isQueued, true)) return;
    auto& queue = m_instantiationQueue;
    auto priority = LoadPriority::PostLoad;
    for (auto& request : waiting->second.requests) priority = std::max(priority, request.priority);
    auto place = std::find_if(queue.begin(), queue.end(), [&](auto& item) { return item.first < priority; });
    queue.emplace(place, priority, name);
}

// True: it has made as many copies as it may, and more are wanted.
bool KXEAssetBundleCacheManager::InvokeAssetLoaded(const std::string& name) {
    m_assetLoadedCallbacks[name].isQueued = false;
    for (int copies = 0;;) {
        auto waiting = m_assetLoadedCallbacks.find(name);
        if (waiting == m_assetLoadedCallbacks.end()) return false;
        auto& requests = waiting->second.requests;
        if (requests.empty()) return m_assetLoadedCallbacks.erase(waiting), false;
        if (copies == MaximalInstantiationPerFrame) return true;
        auto* info = Cache.GetAssetInCache(name);
        if (!info || !info->AssetValid()) {
            // The cache has let go of it since.
            m_mgr.abg.LoadAsset(name, requests.front().priority);
            return false;
        }
        auto request = std::move(requests.front());
        requests.pop_front();
        if (!request.callback.Reaches()) continue;
        copies += info->NeedInstance();
        Guarded("asset", [&] { request.callback(name, info->GetAsset()); });
    }
}
void KXEAssetBundleCacheManager::TellBroken(const std::string& name) {
    if (auto waiting = m_assetLoadedCallbacks.extract(name))
        for (auto& request : waiting.mapped().requests) Guarded("asset", [&] { request.callback(name, {}); });
}
void KXEAssetBundleCacheManager::InvokeBundleLoaded(const std::string& bundle,
                                                    const std::shared_ptr<Bundle>& file) {
    if (auto waiting = m_bundleLoadedCallbacks.extract(bundle))
        for (auto& [callback, receiver] : waiting.mapped())
            Guarded("bundle", [&] { callback(bundle, file); });
}

void KXEAssetBundleCacheManager::Update() {
    auto done =
        std::find_if(m_assetLoading.begin(), m_assetLoading.end(), [](auto& info) { return info.AllDone(); });
    if (done != m_assetLoading.end()) {
        auto info = std::move(*done);
        m_assetLoading.erase(done);
        OnGotAssets(info);
        StartLoadAssets();
    }
    for (auto& [priority, name] : std::exchange(m_instantiationQueue, {}))
        if (InvokeAssetLoaded(name)) EnqueueInstantiateAsset(name);
    if (m_assetLoading.empty() && m_instantiationQueue.empty() && m_mgr.glm.IsFree()) Cache.CollectIfDue();
}

void KXEAssetBundleCacheManager::ReleaseAssetbundleOnLevelLoad() {
    for (auto& [name, waiting] : m_assetLoadedCallbacks)
        std::erase_if(waiting.requests, [](auto& request) { return !request.callback.Reaches(); });
    for (auto& [name, requests] : m_bundleLoadedCallbacks)
        std::erase_if(requests, [](auto& request) { return !request.first.Reaches(); });
    Cache.ReleaseCacheHasNoReference();
}

}  // namespace EngineCore
