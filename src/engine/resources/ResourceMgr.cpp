#include "engine/resources/ResourceMgr.h"

#include <algorithm>

#include "engine/kernel/EngineDelegateCore.h"
#include "engine/resources/WWWUtil.h"
#include "platform/Log.h"
#include "platform/system/Files.h"

namespace EngineCore {

using namespace Platform;

void ResourceMgr::SetMap(BundleInfoMap map) {
    m_map = std::move(map);
    for (auto& info : m_map.Bundles)
        for (auto& asset : info.Assets) m_bundleOf.emplace(asset, info.Name);
}

BundleInfo* ResourceMgr::GetBundle(const std::string& name) {
    auto& all = m_map.Bundles;
    auto found = std::find_if(all.begin(), all.end(), [&](auto& info) { return info.Name == name; });
    return found == all.end() ? nullptr : &*found;
}
std::string ResourceMgr::GetBundleName(const std::string& asset) const {
    auto found = m_bundleOf.find(asset);
    return found == m_bundleOf.end() ? "" : found->second;
}
AssetInfo* ResourceMgr::Cached(const std::string& asset) const {
    auto* bundle = m_cache.Find(GetBundleName(asset));
    return bundle ? bundle->Find(asset) : nullptr;
}

void ResourceMgr::AddCallbackToDic(const std::string& asset, const AssetCallback& callback,
                                   LoadPriority priority) {
    m_requests.push_back({asset, callback, callback.Receiver(), priority});
}
void ResourceMgr::AddCallbackToDic(const std::string& bundle, const BundleCallback& callback) {
    m_bundleRequests.push_back({bundle, callback, callback.Receiver()});
}
void ResourceMgr::RemoveAssetLoadCallback(const std::string& asset, const AssetCallback& callback) {
    auto found = std::find_if(m_requests.begin(), m_requests.end(), [&](auto& request) {
        return request.asset == asset && request.callback == callback;
    });
    if (found != m_requests.end()) m_requests.erase(found);
}

bool ResourceMgr::HasLoadingInfo(const std::string& bundle) const {
    return m_loader.IsLoading(bundle) ||
           std::any_of(m_opening.begin(), m_opening.end(), [&](auto& o) { return o.bundle == bundle; });
}

// A bundle whose file was closed is read again, and keeps the assets that it has.
void ResourceMgr::Load(const std::string& bundle, LoadPriority priority, bool isScene) {
    if (auto* cached = m_cache.Find(bundle); cached && cached->file) return;
    bool isUnderWay = HasLoadingInfo(bundle);
    // They become more wanted with the bundle that waits for them. Those that can't be read are not tried
    // again and again.
    if (auto* info = GetBundle(bundle))
        for (auto& dependency : info->Dependencies)
            if (isUnderWay ? m_loader.IsLoading(dependency) : !m_cache.Find(dependency))
                Load(dependency, priority);
    if (isUnderWay) return m_loader.SetLoaderPriority(bundle, priority);
    auto* item = m_map.GetBundleItemFromOriginalName(bundle);
    auto file = item ? item->FinalName : bundle;
    m_loader.AddLoader({bundle, WWWUtil::GetPathNew(file), item ? item->MD5 : ""}, priority,
                       [this, bundle, file, isScene](auto& opened) {
                           // The next start misses it, and fetches it again.
                           if (!opened && EngineDelegateCore::DynamicResource())
                               Folders::Persistent().Delete(file);
                           OnLoadAssetBundle(bundle, isScene, opened);
                       });
}

void ResourceMgr::OnLoadAssetBundle(const std::string& bundle, bool isScene,
                                    const std::shared_ptr<Bundle>& file) {
    if (!file) return Fail(bundle);
    if (auto* cached = m_cache.Find(bundle)) {
        cached->file = file;
        return InvokeBundleLoaded(bundle, file);
    }
    Opening opening{bundle, file, {}, isScene};
    auto* info = GetBundle(bundle);
    // A scene is built when it begins, not before.
    if (info && !isScene)
        for (auto& asset : info->Assets)
            opening.loads.emplace_back(asset, file->Load(asset, asset.find('.') == asset.npos));
    m_opening.push_back(std::move(opening));
}

void ResourceMgr::Fail(const std::string& bundle) {
    // Whoever waits for one of its assets learns that there is none.
    std::vector<Request> failed;
    for (size_t i = 0; i < m_requests.size();) {
        auto* info = Cached(m_requests[i].asset);
        bool isThere = info && info->IsLoaded();
        if (!isThere && GetBundleName(m_requests[i].asset) == bundle) {
            failed.push_back(std::move(m_requests[i]));
            m_requests.erase(m_requests.begin() + i);
        } else {
            ++i;
        }
    }
    for (auto& request : failed) Guarded("asset", [&] { request.callback(request.asset, {}); });
    InvokeBundleLoaded(bundle, nullptr);
}

void ResourceMgr::FinishOpening() {
    for (size_t i = 0; i < m_opening.size();) {
        auto& loads = m_opening[i].loads;
        bool ready = std::all_of(loads.begin(), loads.end(), [](auto& load) { return load.second->done; });
        auto* info = GetBundle(m_opening[i].bundle);
        // Its dependencies come first. One that can't be read holds nobody up.
        if (info)
            for (auto& dependency : info->Dependencies) ready = ready && !HasLoadingInfo(dependency);
        if (!ready) {
            ++i;
            continue;
        }
        auto opening = std::move(m_opening[i]);
        m_opening.erase(m_opening.begin() + i);
        BundleInfoResource cached{opening.bundle, info ? info->Size : 0, opening.file, {}, {},
                                  opening.isScene};
        if (info) {
            cached.isPersistent = info->BundlePersistent;
            if (info->AssetPersistent) cached.releasePriority = ReleasePriority::SaveAsset;
            cached.dependencies = info->Dependencies;
        }
        for (auto& [name, load] : opening.loads)
            cached.assetList.push_back(std::make_unique<AssetInfo>(name, load));
        m_cache.CacheAssetBundle(std::move(cached));
        InvokeBundleLoaded(opening.bundle, opening.file);
    }
}

void ResourceMgr::InvokeBundleLoaded(const std::string& bundle, const std::shared_ptr<Bundle>& file) {
    for (size_t i = 0; i < m_bundleRequests.size();) {
        if (m_bundleRequests[i].bundle != bundle) {
            ++i;
            continue;
        }
        auto request = std::move(m_bundleRequests[i]);
        m_bundleRequests.erase(m_bundleRequests.begin() + i);
        Guarded("bundle", [&] { request.callback(bundle, file); });
    }
}

void ResourceMgr::Answer() {
    // The most wanted first. A prefab makes one new copy a frame, so that a crowd doesn't cost one long
    // frame.
    auto waiting = std::exchange(m_requests, {});  // an answer may ask for more
    std::stable_sort(waiting.begin(), waiting.end(),
                     [](auto& a, auto& b) { return a.priority > b.priority; });
    std::vector<Request> left;
    std::set<std::string> copied;
    for (auto& request : waiting) {
        if (!request.callback.Reaches()) continue;
        bool answered = true;
        Guarded("asset", [&] { answered = InvokeAssetLoaded(request, copied); });
        if (!answered) left.push_back(std::move(request));
    }
    left.insert(left.end(), std::make_move_iterator(m_requests.begin()),
                std::make_move_iterator(m_requests.end()));
    m_requests = std::move(left);
}

// False: it must wait on.
bool ResourceMgr::InvokeAssetLoaded(const Request& request, std::set<std::string>& copied) {
    auto& name = request.asset;
    auto* cached = m_cache.Find(GetBundleName(name));
    auto* info = cached ? cached->Find(name) : nullptr;
    if (!info || !info->IsLoaded()) {
        // The cache may have let go of it since it was asked for.
        if (!cached || !cached->file) return Load(GetBundleName(name), request.priority), false;
        // What a scene's bundle holds is made when it is asked for.
        if (!info) info = cached->assetList.emplace_back(std::make_unique<AssetInfo>(name, nullptr)).get();
        info->Reload(cached->file->Load(name, name.find('.') == name.npos));
        if (!info->IsLoaded()) return false;
    }
    if (info->NeedInstance() && !copied.insert(name).second) return false;
    request.callback(name, info->GetAsset());
    return true;
}

void ResourceMgr::Update() {
    FinishOpening();
    Answer();
    m_loader.Update();
    if (m_loader.IsFree() && m_opening.empty() && m_requests.empty()) m_cache.CollectIfDue();
}

void ResourceMgr::OnLeaveScene() {
    // Requests of what belonged to the scene go with it. The others go on.
    std::erase_if(m_requests, [](auto& request) { return !request.callback.Reaches(); });
    std::erase_if(m_bundleRequests, [](auto& request) { return !request.callback.Reaches(); });
    m_cache.ReleaseCacheHasNoReference();
}

}  // namespace EngineCore
