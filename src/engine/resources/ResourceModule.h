#pragma once
#include <string>

#include "engine/kernel/AbstractModule.h"
#include "engine/resources/ResourceMgr.h"

namespace EngineCore {

// The one door to assets, bundles and scenes. Assets go by their full names, and so do bundles; which lies
// where is told by the bundle map. The module counts as started once that is read: until then it knows no
// asset.
//
// An answer can come inside the request, when the asset is there already or unknown, or frames later. The
// receiver is held until then; an asset whose receiver has retired meanwhile is taken back.
class ResourceModule final : public SingletonModule<ResourceModule> {
public:
    using AssetCallback = AssetBundleGroup::AssetCallback;
    using TextCallback = WWWFileGroup::TextCallback;
    using Asset = AssetInfo::Asset;
    using BundleCallback = AssetBundleGroup::BundleCallback;

    void Start() override;
    void Update() override;

    void GetAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority) {
        resourceMgr.abg.GetAsset(name, callback, priority);
    }
    // A request that is not wanted any more. Without it a retired receiver is enough.
    void ReleaseAssetCallback(const std::string& name, const AssetCallback& callback) {
        resourceMgr.cacheMgr.RemoveAssetLoadCallback(name, callback);
    }
    void ReleaseAsset(const std::string& name, const Asset& asset) { resourceMgr.ReleaseAsset(name, asset); }
    // An asset of the caller's own, for everybody who asks for it by name. What a bundle holds goes before.
    void RegisterAsset(const std::string& name, const Asset& asset) { Cache().AddAsset(name, asset); }
    // How dear the asset's bundle is to the cache, for as long as it stays there. Gives the asset back too.
    void SetAssetReleasePriority(const std::string& name, ReleasePriority priority, const Asset& asset) {
        Cache().SetAssetReleasePriority(name, priority, asset);
    }
    // Read anew each time; who asks meanwhile shares the read.
    void GetText(const std::string& name, const TextCallback& callback) {
        resourceMgr.wfg.GetTextFile(name, callback);
    }
    void GetByteFile(const std::string& name, const TextCallback& callback) { GetText(name, callback); }
    // What a text asset says; none when there is no such text.
    void GetString(const std::string& name, const TextCallback& callback) {
        resourceMgr.gsd.GetString(name, callback);
    }
    // By its own name, or that of an asset in it. Comes with all its assets loaded. One that can't be
    // read is not in the cache when the answer comes.
    void PreloadBundle(const std::string& name, const BundleCallback& callback, LoadPriority priority);
    void EnsureDependencies(const std::string& asset) { resourceMgr.abg.EnsureDependencies(asset); }
    void SetAssetBundlePersistent(const std::string& bundle);  // never let go of
    void SetAssetPersistent(const std::string& bundle);        // nor are its assets, but its file is closed
    bool Knows(const std::string& name);                       // a bundle or an asset

    // Adds a scene to those that play and makes it the active one, after leaving the present one. The answer
    // comes before any of its objects has started.
    void LoadAdditiveScene(const std::string& name, const SafeAction<>& loaded);
    // A scene under way is not wanted any more. The entry scene is never left.
    void OnLeaveScene();

    // Without something that every player needs, which the line names, there is no game. If this start has
    // used what the resource server brought, the client starts anew without it; else it ends.
    void EndWithout(const std::string& line);

    void TryGCCache() { Cache().TryGC(resourceMgr.glm.IsFree()); }
    KXEAssetBundleCache& Cache() { return resourceMgr.cache; }
    const AssetUpdateInfo& UpdateInfo() const { return resourceMgr.updater->Info(); }

private:
    void ReleaseAndRemoveAsset(const std::string& name, const Asset& asset);
    void PreloadAssetInternal(const std::string& name, const SafeAction<bool>& done);

    ResourceMgr resourceMgr;
};

}  // namespace EngineCore
