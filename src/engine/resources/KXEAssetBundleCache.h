#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/resources/AssetInfo.h"
#include "engine/resources/ResBundleList.h"
#include "engine/resources/ResIdxMap.h"
#include "platform/assets/Bundle.h"

namespace EngineCore {

// The cache keeps bundles (files with assets) and the assets that were loaded from them. If it becomes too
// large, it releases bundles:
//   - During a scene, a garbage collection (GC) releases unused bundles. A bundle is unused if none of its
//     assets is in use and its last access was more than 15 s ago.
//   - When a scene ends, bundles in use can be released, too. Their assets then stay in memory until the
//     windows that show them are closed.

// What the cache keeps of a bundle even if it is unused.
enum class ReleasePriority {
    Default = 0,     // nothing
    SaveAsset = 1,   // its assets
    SaveBundle = 2,  // also its open file
};

// A cached bundle with its loaded assets.
struct BundleInfoResource {
    static constexpr double MinimalSurvivalTime = 15;  // in seconds since the last access

    const BundleInfo& Info;                  // the bundle's entry in ResBundleList
    std::shared_ptr<Platform::Bundle> file;  // null once a GC has closed it, after 15 s without access
    std::vector<std::unique_ptr<AssetInfo>> assetList = {};
    bool IsSceneBundle = false;  // true while a scene from it is loaded
    ReleasePriority releasePriority = ReleasePriority::Default;
    double hitTime = 0;  // time of the last access, from Clock::SinceStart()

    int64_t Size() const;  // of the file and the decoded assets, in bytes
    AssetInfo* Find(const std::string& asset) const;
    void AddAsset(const std::string& name, const AssetInfo::Asset& asset);  // replaces one of the same name
    void Touch();                                                           // records an access
    // Destroys unused prefab instances, which are kept in a pool: the whole pool, or a surplus.
    void ReleaseRedudantInstance(bool releaseAll);
    // Sets the use counts of prefabs to 0. Call it when a scene ends, since that destroys their instances.
    void ReleaseInstances();
    bool SurvivalTimeExpired() const;  // not accessed for MinimalSurvivalTime
    bool CanRelease() const;           // whether it can be released during a scene
    bool CanReleaseOnLevel() const;    // whether it can be released when a scene ("level") ends
};

// Caches bundles, and single assets without a bundle. Releases the least recently accessed bundles first.
class KXEAssetBundleCache {
public:
    explicit KXEAssetBundleCache(const ResIdxMap& bundleOfAsset) : m_bundleOfAsset(bundleOfAsset) {}

    int64_t PreferedCacheSize = 224 << 20;  // the budget in bytes; counts decoded images
    // The share of the budget to which the cache shrinks when it releases bundles: during a scene, and at the
    // end of a scene.
    double RegularGCFactor = 0.8, SceneGCFactor = 0.8;
    double MinimalGCInterval = 5;  // between two collections, in seconds

    BundleInfoResource* Find(const std::string& bundle) const;
    BundleInfoResource& CacheAssetBundle(const BundleInfo& info, std::shared_ptr<Platform::Bundle> file);

    AssetInfo* GetAssetInCache(const std::string& name);  // also calls Touch() for its bundle
    void AddAsset(const std::string& name, const AssetInfo::Asset& asset);  // for an asset without a bundle
    // Ends the use of `asset`, which can be an instance of a prefab. False if the name isn't cached.
    bool ReleaseAssetReference(const std::string& name, const AssetInfo::Asset& asset);
    // Drops an asset with its pool of unused instances. If the asset is in use, it stays, but `force`
    // empties its pool even then. False if the asset isn't cached.
    bool RemoveAsset(const std::string& name, bool force);
    // Sets the priority of the asset's bundle until the bundle is released. Also ends the caller's use of the
    // asset, like ReleaseAssetReference(). Does nothing if the bundle isn't cached.
    void SetAssetReleasePriority(const std::string& name, ReleasePriority priority,
                                 const AssetInfo::Asset& asset);

    // Runs a collection if one is due. Call it often while nothing is loading.
    void CollectIfDue();
    // Runs a collection that releases at least one bundle if possible. While files are being read, and for
    // MinimalGCInterval after the last collection, it only requests one for later.
    void TryGC(bool loaderIsFree);
    void ForceGC();  // releases all unused bundles
    // Call it when a scene ends. If the cache is larger than SceneGCFactor allows, releases the bundle from
    // which the scene was loaded, then others on which no cached bundle depends.
    void ReleaseCacheHasNoReference();

    int64_t CachedSize() const;
    size_t CachedBundleCount() const { return cachedBundles.size(); }
    // One line with totals, then one for each bundle, the largest first.
    std::vector<std::string> DumpCacheInfo() const;

private:
    enum class Collection {
        IfOverBudget,
        EvenWithinBudget,  // releases at least one bundle if possible
        AllUnused,
    };
    void DoGC(Collection collection);
    bool IsCollectionDue() const;
    BundleInfoResource* FindBundleOf(const std::string& asset) const {
        return Find(m_bundleOfAsset.GetBundleName(asset));
    }
    AssetInfo* FindAsset(const std::string& name) const;
    bool HasReference(const BundleInfoResource& bundle) const;  // whether another cached bundle depends on it
    bool IsReleasable(const BundleInfoResource& bundle, bool atSceneEnd) const;
    bool MustKeepFileOpen(const BundleInfoResource& bundle) const;  // even if the bundle is unused
    bool IsFilledTo(double shareOfBudget) const;
    void Remove(size_t index);
    bool ReleaseOne(bool atSceneEnd);  // false if no bundle can be released

    const ResIdxMap& m_bundleOfAsset;
    std::vector<std::unique_ptr<BundleInfoResource>> cachedBundles;
    std::map<std::string, std::unique_ptr<AssetInfo>> addedAssets;  // without a bundle, by name
    bool needGC = false;    // bundles were added, or couldn't be released yet
    double lastGCTime = 0;  // from Clock::SinceStart()
};

}  // namespace EngineCore
