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

// Queues requests for assets and bundles (files with assets). KXELoaderMgr reads the files. This class loads
// their assets into the KXEAssetBundleCache, a few bundles at a time, and calls back by priority.
class KXEAssetBundleCacheManager {
public:
    using AssetCallback = EngineCoreEvents::ResourceEvent::AssetCallback;
    // The Bundle is null if its file can't be read, or if the cache has closed it and kept the assets.
    using BundleCallback = SafeAction<const std::string& /*bundle*/, std::shared_ptr<Platform::Bundle>>;

    explicit KXEAssetBundleCacheManager(ResourceMgr& mgr) : m_mgr(mgr) {}

    // Each request for a prefab gets an instance of its own. So many new instances of each prefab are created
    // per frame at most, since more would make the frame long.
    int MaximalInstantiationPerFrame = 1;

    // Queues a request for an asset. The callback runs in a later frame.
    void AddCallbackToDic(const std::string& asset, const AssetCallback& callback, LoadPriority priority);
    // Only adds a callback for a bundle: the caller must make sure that KXELoaderMgr loads it.
    void AddCallbackToDic(const std::string& bundle, const BundleCallback& callback);
    // Cancels a request for an asset.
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
    // An open bundle, and those of its assets that are being loaded.
    struct AssetBundleAssetLoadingInfo {
        std::string BundleName;
        std::shared_ptr<Platform::Bundle> file;
        // By asset name. Null until the asset starts to load: only a few bundles are loaded at a time.
        std::map<std::string, std::shared_ptr<Platform::AssetLoad>> Requests = {};

        bool AllDone() const;
    };

    // Queues the asset for loading. If the file of its bundle isn't open, requests that file instead.
    void QueueAsset(const std::string& asset, LoadPriority priority);
    void StartLoadAssets();  // starts to load queued assets
    // Adds the loaded assets of a bundle to the cache, then answers the requests for the bundle.
    void CacheAssets(const AssetBundleAssetLoadingInfo& loaded);
    void InvokeAssetLoaded();              // answers requests for cached assets
    void FailRequests(std::string asset);  // answers requests without an asset
    void InvokeBundleLoaded(const std::string& bundle, const std::shared_ptr<Platform::Bundle>& file);

    ResourceMgr& m_mgr;
    std::vector<AssetBundleAssetLoadingInfo> assetLoading;  // the first few are loading, the others wait
    std::vector<AssetRequest> assetLoadedCallbacks;         // queued requests, the highest priority first
    // By bundle name. The second value keeps the callback's receiver alive.
    std::map<std::string, std::vector<std::pair<BundleCallback, Platform::AnyRef>>> bundleLoadedCallbacks;
};

}  // namespace EngineCore
