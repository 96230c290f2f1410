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

// Answers requests for assets and for bundles (files with assets). The course of a request for an asset:
//   1. AddCallbackToDic() queues the request.
//   2. Unless the KXEAssetBundleCache has the asset, KXELoaderMgr opens the file of its bundle.
//   3. The assets in this file are loaded into the cache, from a few bundles at a time.
//   4. Update() calls back. Requests with the highest priority come first.
class KXEAssetBundleCacheManager {
public:
    using AssetCallback = EngineCoreEvents::ResourceEvent::AssetCallback;
    // Gets the open file. Null isn't always an error: the cache can have the assets without the file.
    using BundleCallback = SafeAction<const std::string& /*bundle*/, std::shared_ptr<Platform::Bundle>>;

    explicit KXEAssetBundleCacheManager(ResourceMgr& mgr) : m_mgr(mgr) {}

    // Each request for a prefab gets an instance of its own. This is how many new instances of each prefab
    // can be created per frame: more would make the frame long.
    int MaximalInstantiationPerFrame = 1;

    // Requests an asset. The callback runs in a later frame, with null if the asset can't be loaded.
    void AddCallbackToDic(const std::string& asset, const AssetCallback& callback, LoadPriority priority);
    // Only adds a callback for a bundle: the caller must make sure that KXELoaderMgr loads it.
    void AddCallbackToDic(const std::string& bundleName, const BundleCallback& callback);
    // Cancels a request for an asset.
    void RemoveAssetLoadCallback(const std::string& asset, const AssetCallback& callback);

    // Call it when the file of a bundle has been opened, or can't be read.
    void OnLoadAssetBundle(const Resource& resource);
    // Whether the bundle's file is open, and assets from it are loading or queued for that.
    bool HasLoadingInfo(const std::string& bundleName) const;
    void Update();

private:
    struct AssetRequest {
        std::string asset;
        AssetCallback callback;     // empty once it was called or cancelled
        Platform::AnyRef receiver;  // keeps the callback's receiver alive
        LoadPriority priority{};
    };
    // An open bundle with assets that are loading or queued for that.
    struct AssetBundleAssetLoadingInfo {
        std::string BundleName;
        std::shared_ptr<Platform::Bundle> file;
        // The assets to load, by name. The value is null while the asset is queued.
        std::map<std::string, std::shared_ptr<Platform::AssetLoad>> Requests = {};

        void Queue(const std::string& asset) { Requests.try_emplace(asset); }
        bool AllDone() const;
    };

    void InvokeAssetLoaded();  // calls back for assets that are cached, and queues the others for loading
    // Queues the asset for loading. If the file of its bundle isn't open, requests that file instead.
    void QueueAsset(const std::string& asset, LoadPriority priority);
    void StartLoadAssets();  // loads the queued assets of the first few bundles
    // Adds the loaded assets of a bundle to the cache, then answers the requests for the bundle.
    void CacheAssets(const AssetBundleAssetLoadingInfo& loaded);
    void FailRequests(std::string asset);  // calls back with null for all requests for this asset
    void InvokeBundleLoaded(const std::string& bundleName, const std::shared_ptr<Platform::Bundle>& file);

    ResourceMgr& m_mgr;
    std::vector<AssetBundleAssetLoadingInfo> assetLoading;  // only the first few load at a time
    std::vector<AssetRequest> assetLoadedCallbacks;         // the highest priority first
    // By bundle name. The second value keeps the callback's receiver alive.
    std::map<std::string, std::vector<std::pair<BundleCallback, Platform::AnyRef>>> bundleLoadedCallbacks;
};

}  // namespace EngineCore
