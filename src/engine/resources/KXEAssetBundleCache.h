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

// How dear a bundle is to the cache.
enum class ReleasePriority {
    Default = 0,
    SaveAsset = 1,   // it stays
    SaveBundle = 2,  // and so does its file
};

// A bundle that was loaded, with those of its assets that were. Letting it go drops only our own hold: what a
// window still shows stays.
struct BundleInfoResource {
    static constexpr double MinimalSurvivalTime = 15;  // seconds that an untouched one is safe

    const BundleInfo& Info;
    std::shared_ptr<Platform::Bundle> file;  // none once it was closed; the assets stay
    std::vector<std::unique_ptr<AssetInfo>> assetList = {};
    bool IsSceneBundle = false;  // its scene plays
    ReleasePriority releasePriority = ReleasePriority::Default;
    double hitTime = 0;  // of the last touch: real seconds since the start

    int64_t Size() const;  // bytes: of its file, and of what its assets take once they are unpacked
    AssetInfo* Find(const std::string& asset) const;
    void AddAsset(const std::string& name, const AssetInfo::Asset& asset);  // in the place of an older one
    void Touch();
    void ReleaseRedudantInstance(bool releaseAll);  // trims the pools of all assets
    void ReleaseInstances();                        // what was handed out went with its scene
    bool SurvivalTimeExpired() const;               // nobody has touched it for MinimalSurvivalTime
    bool CanRelease() const;                        // nobody uses it
    bool CanReleaseOnLevel() const;                 // when a scene is left
};

// The loaded bundles, and what lies in none. While nothing is under way it closes the files that nobody
// touched for 15 s, and over its budget it lets go of bundles that nobody uses, the longest untouched first.
class KXEAssetBundleCache {
public:
    explicit KXEAssetBundleCache(const ResIdxMap& rim) : m_rim(rim) {}

    int64_t PreferedCacheSize = 224 << 20;  // bytes: the budget, in which pictures count as unpacked
    // What a collection leaves, and what a scene may leave behind: shares of the budget.
    double RegularGCFactor = 0.8, SceneGCFactor = 0.8;
    double MinimalGCInterval = 5;  // seconds between two collections

    BundleInfoResource* Find(const std::string& bundle) const;
    BundleInfoResource& CacheAssetBundle(const BundleInfo& info, std::shared_ptr<Platform::Bundle> file);

    AssetInfo* GetAssetInCache(const std::string& name);                    // and touches its bundle
    void AddAsset(const std::string& name, const AssetInfo::Asset& asset);  // one that lies in no bundle
    bool ReleaseAssetReference(const std::string& name, const AssetInfo::Asset& asset);  // false: not ours
    // Drops an asset unless it is in use. With force, its pooled instances go in any case. False when the
    // cache doesn't have it.
    bool RemoveAsset(const std::string& name, bool force);
    // Of the asset's bundle, for as long as it stays here. Gives the asset back too.
    void SetAssetReleasePriority(const std::string& name, ReleasePriority priority,
                                 const AssetInfo::Asset& asset);

    void CollectIfDue();  // after something was added
    // Lets go of one bundle at least, if it can. While files are being read, and soon after the last time, it
    // is left for later.
    void TryGC(bool loaderIsFree);
    void ForceGC();                     // now, and of all that nobody has used for 15 s
    void ReleaseCacheHasNoReference();  // when a scene is left

    int64_t CachedSize() const;
    size_t CachedBundleCount() const { return cachedBundles.size(); }
    // A line for the whole, and one for each, the largest first.
    std::vector<std::string> DumpCacheInfo() const;

private:
    enum class Wish { WithinBudget, OneLess, AllThatCanGo };
    void DoGC(Wish wish);
    AssetInfo* Record(const std::string& name) const;
    bool HasReference(const BundleInfoResource& bundle) const;  // by another one
    bool MayGo(const BundleInfoResource& bundle) const;
    void Remove(size_t index);
    template <class IsFree>
    void Release(double targetSize, bool oneAtLeast, IsFree isFree);

    const ResIdxMap& m_rim;
    std::vector<std::unique_ptr<BundleInfoResource>> cachedBundles;
    std::map<std::string, std::unique_ptr<AssetInfo>> addedAssets;
    bool needGC = false;
    double lastGCTime = 0;
};

}  // namespace EngineCore
