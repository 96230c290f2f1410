#pragma once
#include <string>

#include "engine/kernel/AbstractModule.h"
#include "engine/resources/ResourceMgr.h"

namespace EngineCore {

// Loads assets, scenes and bundles (files with assets) by name. The bundle map tells which bundle contains an
// asset. Until it has been read, IsModuleStarted() is false and every asset is unknown.
//
// The callback of a request can run at once, if the asset is cached or unknown, or some frames later. Until
// then, the request keeps the callback's receiver (the object to which it is bound) in memory. To cancel all
// requests of a receiver, call its Retire(), which every Platform::Object has.
class ResourceModule final : public SingletonModule<ResourceModule> {
public:
    using AssetCallback = AssetBundleGroup::AssetCallback;
    using TextCallback = WWWFileGroup::TextCallback;
    using Asset = AssetInfo::Asset;
    using BundleCallback = AssetBundleGroup::BundleCallback;

    void Start() override;
    void Update() override;

    // Parts of ResourceMgr: `abg` (AssetBundleGroup) takes requests for assets, `cacheMgr` queues them,
    // `cache` keeps loaded assets, `gsd` reads text assets, and `wfg` reads files outside of bundles.

    // The callback gets null if the asset can't be loaded.
    void GetAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority) {
        resourceMgr.abg.GetAsset(name, callback, priority);
    }
    // Cancels a request of GetAsset().
    void ReleaseAssetCallback(const std::string& name, const AssetCallback& callback) {
        resourceMgr.cacheMgr.RemoveAssetLoadCallback(name, callback);
    }
    // Call it for each asset that a callback of GetAsset() got, once it is no longer used.
    void ReleaseAsset(const std::string& name, const Asset& asset) { resourceMgr.ReleaseAsset(name, asset); }
    // Makes an asset available that belongs to no bundle. If a cached bundle has an asset of the same name,
    // that one is used instead.
    void RegisterAsset(const std::string& name, const Asset& asset) { Cache().AddAsset(name, asset); }
    // Releases an asset like ReleaseAsset(), and sets what stays cached of its bundle once that is unused.
    // Does nothing if the bundle isn't cached.
    void SetAssetReleasePriority(const std::string& name, ReleasePriority priority, const Asset& asset) {
        Cache().SetAssetReleasePriority(name, priority, asset);
    }
    // GetText() and GetByteFile() read a file that belongs to no bundle, and don't cache it.
    void GetText(const std::string& name, const TextCallback& callback) {
        resourceMgr.wfg.GetTextFile(name, callback);
    }
    void GetByteFile(const std::string& name, const TextCallback& callback) { GetText(name, callback); }
    // Gets the contents of a text asset in a bundle. The callback gets nullopt if the asset is missing.
    void GetString(const std::string& name, const TextCallback& callback) {
        resourceMgr.gsd.GetString(name, callback);
    }
    // Loads a bundle with all its assets. The callback also runs if the bundle can't be read; Cache().Find()
    // then returns null.
    void PreloadBundle(const std::string& bundleOrAsset, const BundleCallback& callback,
                       LoadPriority priority);
    // Loads the bundles on which the asset's bundle depends.
    void EnsureDependencies(const std::string& asset) { resourceMgr.abg.EnsureDependencies(asset); }
    void SetAssetBundlePersistent(const std::string& bundle);  // keeps its assets and its open file
    void SetAssetPersistent(const std::string& bundle);        // keeps its assets, but may close the file
    bool Knows(const std::string& bundleOrAsset);              // whether it is in the bundle map

    // Unloads the active scene, then loads another one and makes it active. The callback runs before any of
    // its objects has started. Only the entry scene, with which the client starts, is never unloaded.
    void LoadAdditiveScene(const std::string& name, const SafeAction<>& loaded);
    // Unloads the active scene, unless it is the entry scene. Also cancels a pending LoadAdditiveScene().
    void OnLeaveScene();

    // Call it when the client can't run because of an asset, and say in `error` why. If the client is using
    // downloaded files, it restarts without them. Otherwise it quits.
    void RestartOrQuit(const std::string& error);

    // Releases at least one unused bundle if possible, but none while bundles are loading.
    void TryGCCache() { Cache().TryGC(/*loaderIsFree=*/resourceMgr.glm.IsFree()); }
    KXEAssetBundleCache& Cache() { return resourceMgr.cache; }
    // Progress of the download of newer bundles. Call it only once the module has started.
    const AssetUpdateInfo& UpdateInfo() const { return resourceMgr.updater->Info(); }

private:
    void ReleaseAndRemoveAsset(const std::string& name, const Asset& asset);  // removes it unless in use
    // Like PreloadBundle(), but only tells the callback whether the bundle has loaded.
    void PreloadAssetInternal(const std::string& asset, const SafeAction<bool /*loaded*/>& callback);

    ResourceMgr resourceMgr;
};

}  // namespace EngineCore
