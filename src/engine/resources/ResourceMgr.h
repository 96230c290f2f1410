#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/resources/KXEAssetBundleCache.h"
#include "engine/resources/KXELoaderMgr.h"
#include "events/ResourceEvent.h"

namespace EngineCore {

// The bundles: what the map tells of them, those that are here or under way, and whoever waits for one or for
// what it holds.
class ResourceMgr {
public:
    using AssetCallback = EngineCoreEvents::ResourceEvent::AssetCallback;
    using BundleCallback = SafeAction<const std::string& /*bundle*/, std::shared_ptr<Platform::Bundle>>;

    void SetMap(BundleInfoMap map);
    BundleInfo* GetBundle(const std::string& name);             // none for an unknown one
    std::string GetBundleName(const std::string& asset) const;  // empty for an unknown one
    AssetInfo* Cached(const std::string& asset) const;          // none when its bundle is not here
    KXEAssetBundleCache& Cache() { return m_cache; }

    // Whoever waits is answered in a later frame. Load brings what isn't here.
    void AddCallbackToDic(const std::string& asset, const AssetCallback& callback, LoadPriority priority);
    void AddCallbackToDic(const std::string& bundle, const BundleCallback& callback);
    void RemoveAssetLoadCallback(const std::string& asset, const AssetCallback& callback);
    void Load(const std::string& bundle, LoadPriority priority, bool isScene = false);

    void TryGCCache() { m_cache.TryGC(m_loader.IsFree()); }
    void OnLeaveScene();
    void Update();

private:
    struct Request {
        std::string asset;
        AssetCallback callback;
        Platform::AnyRef receiver;
        LoadPriority priority;
    };
    struct BundleRequest {
        std::string bundle;
        BundleCallback callback;
        Platform::AnyRef receiver;
    };
    // A file that has arrived, while its assets are being decoded.
    struct Opening {
        std::string bundle;
        std::shared_ptr<Platform::Bundle> file;
        std::vector<std::pair<std::string, AssetInfo::Load>> loads;
        bool isScene = false;
    };

    bool HasLoadingInfo(const std::string& bundle) const;  // its file or its assets are being read
    void OnLoadAssetBundle(const std::string& bundle, bool isScene,
                           const std::shared_ptr<Platform::Bundle>& file);
    void FinishOpening();
    void Answer();
    bool InvokeAssetLoaded(const Request& request, std::set<std::string>& copied);
    void InvokeBundleLoaded(const std::string& bundle, const std::shared_ptr<Platform::Bundle>& file);
    void Fail(const std::string& bundle);

    BundleInfoMap m_map;
    std::map<std::string, std::string> m_bundleOf;  // by asset
    KXEAssetBundleCache m_cache;
    KXELoaderMgr m_loader;
    std::vector<Opening> m_opening;
    std::vector<Request> m_requests;  // in the order of asking
    std::vector<BundleRequest> m_bundleRequests;
};

}  // namespace EngineCore
