#pragma once
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/kernel/LoadPriority.h"
#include "engine/resources/KXEAssetBundleCache.h"
#include "events/ResourceEvent.h"

namespace EngineCore {

class ResourceMgr;

// Takes the assets out of the bundles that have arrived, a few bundles at a time, and answers whoever waits
// for an asset or for a bundle.
class KXEAssetBundleCacheManager {
public:
    using AssetCallback = EngineCoreEvents::ResourceEvent::AssetCallback;
    using BundleCallback = SafeAction<const std::string& /*bundle*/, std::shared_ptr<Platform::Bundle>>;

    explicit KXEAssetBundleCacheManager(ResourceMgr& mgr);

    KXEAssetBundleCache Cache;
    int MaximalInstantiationPerFrame = 1;  // of each prefab, so that a crowd doesn't cost one long frame

    // Whoever waits is answered in a later frame.
    void AddCallbackToDic(const std::string& asset, const AssetCallback& callback, LoadPriority priority);
    void AddCallbackToDic(const std::string& bundle, const BundleCallback& callback);
    void RemoveAssetLoadCallback(const std::string& asset, const AssetCallback& callback);
    // What the cache has comes at once, unless it must be copied, or loaded again.
    void GetAssetInCache(const std::string& name, const AssetCallback& callback, LoadPriority priority);

    // No file: it can't be read, and whoever waits for it or for one of its assets learns that.
    void OnLoadAssetBundle(const std::string& bundle, const std::shared_ptr<Platform::Bundle>& file,
                           bool dependencyResource);
    void DoEnqueuePending(const std::string& bundle, const std::shared_ptr<Platform::Bundle>& file);
    bool HasLoadingInfo(const std::string& bundle) const;
    // False: its bundle's turn is over, or yet to come. Else the asset comes with the others.
    bool CheckAssetLoading(const std::string& bundle, const std::string& asset);

    void Update();
    // When a scene is left. Requests of what belonged to it go with it, and the others go on.
    void ReleaseAssetbundleOnLevelLoad();

private:
    struct AssetRequest {
        AssetCallback callback;
        Platform::AnyRef receiver;
        LoadPriority priority;
    };
    struct Waiting {
        std::deque<AssetRequest> requests;  // in the order of asking
        bool isQueued = false;
    };
    struct AssetBundleAssetLoadingInfo {
        std::string BundleName;
        std::shared_ptr<Platform::Bundle> file;
        std::vector<std::pair<std::string, std::shared_ptr<Platform::AssetLoad>>> Requests = {};

        void Request(const std::string& asset);
        bool AllDone() const;
    };

    std::vector<std::string> WaitedFor(const std::string& bundle) const;  // its assets that aren't here yet
    void StartLoadAssets();
    void OnGotAssets(const AssetBundleAssetLoadingInfo& info);
    void EnqueueInstantiateAsset(const std::string& name);
    bool InvokeAssetLoaded(const std::string& name);
    void TellBroken(const std::string& name);
    void InvokeBundleLoaded(const std::string& bundle, const std::shared_ptr<Platform::Bundle>& file);

    ResourceMgr& m_mgr;
    std::deque<AssetBundleAssetLoadingInfo> m_pendingBundle;
    std::vector<AssetBundleAssetLoadingInfo> m_assetLoading;
    std::vector<std::pair<LoadPriority, std::string>>
        m_instantiationQueue;  // what is here, the most wanted first
    std::map<std::string, Waiting> m_assetLoadedCallbacks;
    std::map<std::string, std::vector<std::pair<BundleCallback, Platform::AnyRef>>> m_bundleLoadedCallbacks;
};

}  // namespace EngineCore
