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

// Queues requests for assets and bundles. Requests what they need from the loader, loads the assets of
// arrived bundles, a few bundles at a time, and answers by priority.
class KXEAssetBundleCacheManager {
public:
    using AssetCallback = EngineCoreEvents::ResourceEvent::AssetCallback;
    using BundleCallback = SafeAction<const std::string& /*bundle*/, std::shared_ptr<Platform::Bundle>>;

    explicit KXEAssetBundleCacheManager(ResourceMgr& mgr) : m_mgr(mgr) {}

    int MaximalInstantiationPerFrame = 1;  // of each prefab, to avoid long frames

    // The callback runs in a later frame.
    void AddCallbackToDic(const std::string& asset, const AssetCallback& callback, LoadPriority priority);
    void AddCallbackToDic(const std::string& bundle, const BundleCallback& callback);
    void RemoveAssetLoadCallback(const std::string& asset, const AssetCallback& callback);

    void OnLoadAssetBundle(const Resource& resource);
    bool HasLoadingInfo(const std::string& bundle) const;  // whether its assets are being loaded
    void Update();

private:
    struct AssetRequest {
        std::string asset;
        AssetCallback callback;  // empty after the answer or a cancellation
        Platform::AnyRef receiver;
        LoadPriority priority{};
    };
    struct AssetBundleAssetLoadingInfo {
        std::string BundleName;
        std::shared_ptr<Platform::Bundle> file;
        // By asset name. Null until it is the bundle's turn.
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
    std::vector<AssetBundleAssetLoadingInfo> assetLoading;  // in the order of arrival
    std::vector<AssetRequest> assetLoadedCallbacks;         // by priority
    std::map<std::string, std::vector<std::pair<BundleCallback, Platform::AnyRef>>> bundleLoadedCallbacks;
};

}  // namespace EngineCore
