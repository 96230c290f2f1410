#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/kernel/LoadPriority.h"
#include "events/ResourceEvent.h"
#include "platform/assets/Bundle.h"

namespace EngineCore {

class ResourceMgr;
struct Resource;

// Queues requests for assets and bundles. Lets KXELoaderMgr read the bundles that they need, then loads the
// assets of these bundles, a few bundles at a time, and calls back by priority.
class KXEAssetBundleCacheManager {
public:
    using AssetCallback = EngineCoreEvents::ResourceEvent::AssetCallback;
    using BundleCallback = SafeAction<const std::string& /*bundle*/, std::shared_ptr<Platform::Bundle>>;

    explicit KXEAssetBundleCacheManager(ResourceMgr& mgr) : m_mgr(mgr) {}

    int MaximalInstantiationPerFrame = 1;  // new instances of each prefab; more would make frames long

    // Queue a request. The callback runs in a later frame.
    void AddCallbackToDic(const std::string& asset, const AssetCallback& callback, LoadPriority priority);
    void AddCallbackToDic(const std::string& bundle, const BundleCallback& callback);
    void RemoveAssetLoadCallback(const std::string& asset, const AssetCallback& callback);

    // Call it when the file of a bundle has been read, or can't be read.
    void OnLoadAssetBundle(const Resource& resource);
    bool HasLoadingInfo(const std::string& bundle) const;  // whether the bundle's assets are being loaded
    void Update();

private:
    struct AssetRequest {
        std::string asset;
        AssetCallback callback;     // empty once it was called or cancelled
        Platform::AnyRef receiver;  // keeps the callback's receiver alive
        LoadPriority priority{};
    };
    // A bundle whose assets are being loaded.
    struct AssetBundleAssetLoadingInfo {
        std::string BundleName;
        std::shared_ptr<Platform::Bundle> file;
        // By asset name. Null until loading starts, which waits while too many other bundles are loading.
        std::map<std::string, std::shared_ptr<Platform::AssetLoad>> Requests = {};

        bool AllDone() const;
    };

    void LoadAsset(const std::string& asset, LoadPriority priority);
    void StartLoadAssets();
    void OnGotAssets(const AssetBundleAssetLoadingInfo& info);
    void InvokeAssetLoaded();
    void FailRequests(std::string asset);
    void InvokeBundleLoaded(const std::string& bundle, const std::shared_ptr<Platform::Bundle>& file);

    ResourceMgr& m_mgr;
    std::vector<AssetBundleAssetLoadingInfo> assetLoading;  // in the order of loading
    std::vector<AssetRequest> assetLoadedCallbacks;         // queued requests, the highest priority first
    // By bundle name. The second value keeps the callback's receiver alive.
    std::map<std::string, std::vector<std::pair<BundleCallback, Platform::AnyRef>>> bundleLoadedCallbacks;
};

}  // namespace EngineCore
