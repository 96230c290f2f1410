#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/resources/AssetInfo.h"
#include "engine/resources/BundleInfoMap.h"

namespace EngineCore {

// How dear a bundle is to the cache.
enum class ReleasePriority {
    Default = 0,
    SaveAsset = 1,   // it stays
    SaveBundle = 2,  // and so does its file
};

// A bundle that was loaded, with its assets. Letting it go drops only our own hold: what a window still shows
// stays.
struct BundleInfoResource {
    static constexpr double MinimalSurvivalTime = 15;  // seconds that an untouched one is safe

    std::string name;
    int32_t size = 0;
    std::shared_ptr<Platform::Bundle> file;  // none once it was closed; the assets stay
    std::vector<std::unique_ptr<AssetInfo>> assetList;
    std::vector<std::string> dependencies;
    bool IsSceneBundle = false;  // its scene plays
    bool holdsScene = false;     // it has played: the file stays open, for the next time
    bool isPersistent = false;
    ReleasePriority releasePriority = ReleasePriority::Default;
    double hitTime = 0;  // of the last touch: real seconds since the start

    AssetInfo* Find(const std::string& asset) const;
    void Touch();
    bool SurvivalTimeExpired() const;  // nobody has touched it for MinimalSurvivalTime
    bool CanReleaseOnLevel() const;    // when a scene is left
};

// The loaded bundles, and under an empty name what lies in none. While nothing is under way it closes the
// files that nobody touched for 15 s, and over its budget it lets go of bundles that nobody uses, the longest
// untouched first.
class KXEAssetBundleCache {
public:
    int64_t PreferedCacheSize = 16 << 20;  // bytes: the budget
    // What a collection leaves, and what a scene may leave behind: shares of the budget.
    double RegularGCFactor = 0.8, SceneGCFactor = 0.8;
    double MinimalGCInterval = 5;  // seconds between two collections

    BundleInfoResource* Find(const std::string& name) const;
    BundleInfoResource& CacheAssetBundle(BundleInfoResource bundle);

    void CollectIfDue();  // after something was added
    // Lets go of one bundle at least, if it can. While files are being read, and soon after the last time, it
    // is left for later.
    void TryGC(bool loaderIsFree);
    void ForceGC();                     // now, and of all that nobody has used for 15 s
    void ReleaseCacheHasNoReference();  // when a scene is left

    int64_t CachedSize() const { return m_size; }
    size_t CachedBundleCount() const { return m_bundles.size(); }
    std::vector<std::string> DumpCacheInfo()
        const;  // a line for the whole, and one for each, the largest first

private:
    enum class Wish { WithinBudget, OneLess, AllThatCanGo };
    void DoGC(Wish wish);
    bool HasReference(const BundleInfoResource& bundle) const;  // by another one
    bool MayGo(const BundleInfoResource& bundle) const;
    void Remove(size_t index);
    template <class IsFree>
    void Release(double targetSize, bool oneAtLeast, IsFree isFree);

    std::vector<std::unique_ptr<BundleInfoResource>> m_bundles;
    int64_t m_size = 0;  // bytes, as the map says
    bool m_changed = false;
    double m_lastCollection = 0;
};

}  // namespace EngineCore
