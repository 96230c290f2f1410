#include "engine/resources/KXEAssetBundleCache.h"

#include <algorithm>
#include <numeric>
#include <optional>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Format.h"

namespace EngineCore {

using Platform::Clock;

// The cache keeps bundles (files with assets) and the assets that were loaded from them. Each user of a
// prefab gets an instance of it, and released instances stay in a pool for reuse. To free memory, the cache
//   - destroys instances in the pools ("redundant" ones),
//   - closes the file of a bundle, but keeps the loaded assets,
//   - releases a whole bundle: during a scene only if it is unused, when a scene ("level") ends also if its
//     assets are in use. Those stay in memory until their users release them.

int64_t BundleInfoResource::Size() const {
    return std::accumulate(assetList.begin(), assetList.end(), int64_t{Info.Size},
                           [](int64_t sum, auto& asset) { return sum + asset->Size(); });
}
AssetInfo* BundleInfoResource::Find(const std::string& asset) const {
    auto found =
        std::find_if(assetList.begin(), assetList.end(), [&](auto& info) { return info->Name() == asset; });
    return found == assetList.end() ? nullptr : found->get();
}
void BundleInfoResource::AddAsset(const std::string& name, const AssetInfo::Asset& asset) {
    if (auto* existing = Find(name)) return existing->SetAsset(asset);
    assetList.push_back(std::make_unique<AssetInfo>(name, asset));
}
void BundleInfoResource::Touch() { hitTime = Clock::SinceStart(); }
// Destroys instances in the pools: all of them, or all but a few of each prefab.
void BundleInfoResource::ReleaseRedudantInstance(bool releaseAll) {
    for (auto& asset : assetList) asset->ReleaseRedudantAsset(releaseAll);
}
// Called when a scene ends. The instances of prefabs end with it, so their use counts become 0.
void BundleInfoResource::ReleaseInstances() {
    for (auto& asset : assetList) {
        bool isPrefab = asset->NeedInstance();
        if (isPrefab) asset->ResetUseCount();
    }
}
bool BundleInfoResource::SurvivalTimeExpired() const {
    return Clock::SinceStart() - hitTime > MinimalSurvivalTime;
}
// Persistent bundles are never released. The file of a bundle that is only AssetPersistent can be closed.
static bool IsPersistent(const BundleInfo& info) { return info.BundlePersistent || info.AssetPersistent; }

// Whether the bundle is unused, and so can be released during a scene. Fonts always count as in use.
// IsSceneBundle is true while a scene from this bundle is loaded.
bool BundleInfoResource::CanRelease() const {
    auto isUnused = [](auto& asset) { return asset->CanRelease(/*onLevel=*/false); };
    return !IsSceneBundle && !IsPersistent(Info) && SurvivalTimeExpired() &&
           std::all_of(assetList.begin(), assetList.end(), isUnused);
}
// Whether the bundle can be released when a scene ends, even if it is in use.
bool BundleInfoResource::CanReleaseOnLevel() const {
    // False for fonts, and for prefabs whose settings keep them in memory between scenes.
    auto canEndWithScene = [](auto& asset) { return asset->CanRelease(/*onLevel=*/true); };
    return !IsPersistent(Info) && std::all_of(assetList.begin(), assetList.end(), canEndWithScene);
}

BundleInfoResource* KXEAssetBundleCache::Find(const std::string& bundle) const {
    auto found = std::find_if(cachedBundles.begin(), cachedBundles.end(),
                              [&](auto& b) { return b->Info.Name == bundle; });
    return found == cachedBundles.end() ? nullptr : found->get();
}

BundleInfoResource& KXEAssetBundleCache::CacheAssetBundle(const BundleInfo& info,
                                                          std::shared_ptr<Platform::Bundle> file) {
    needGC = true;
    auto bundle = std::make_unique<BundleInfoResource>(info, std::move(file));
    bundle->Touch();
    return *cachedBundles.emplace_back(std::move(bundle));
}

AssetInfo* KXEAssetBundleCache::FindAsset(const std::string& name) const {
    if (auto* bundle = FindBundleOf(name)) return bundle->Find(name);
    auto added = addedAssets.find(name);  // the assets without a bundle, from AddAsset()
    return added == addedAssets.end() ? nullptr : added->second.get();
}
AssetInfo* KXEAssetBundleCache::GetAssetInCache(const std::string& name) {
    if (auto* bundle = FindBundleOf(name)) bundle->Touch();
    return FindAsset(name);
}
void KXEAssetBundleCache::AddAsset(const std::string& name, const AssetInfo::Asset& asset) {
    auto& added = addedAssets[name];
    if (added) added->ReleaseAsset();  // drops the previous asset and its pool
    added = std::make_unique<AssetInfo>(name, asset);
}
// Ends one use of an asset. `asset` is what the user got: for a prefab, an instance.
bool KXEAssetBundleCache::ReleaseAssetReference(const std::string& name, const AssetInfo::Asset& asset) {
    auto* info = FindAsset(name);
    if (!info) return false;
    info->ReleaseAssetReference(asset);
    return true;
}
// Drops an asset unless it is in use. With `force`, a prefab in use loses at least its pool of instances.
// Returns whether the asset was cached.
bool KXEAssetBundleCache::RemoveAsset(const std::string& name, bool force) {
    auto* info = FindAsset(name);
    if (!info) return false;
    if (info->CanRelease(/*onLevel=*/false)) {
        info->ReleaseAsset();  // drops the asset and its pool
        auto* bundle = FindBundleOf(name);
        // The open file keeps loaded assets, too. Without this, the next request would get the old one.
        if (bundle && bundle->file) bundle->file->DropFromCache(name);
    } else if (force) {
        info->ReleaseRedudantAsset(/*releaseAll=*/true);  // only empties the pool
    }
    return true;
}
// Sets the priority of the asset's bundle. Bundles with the lowest priority are released first. SaveAsset
// keeps the bundle in the cache, and SaveBundle also keeps its file open.
void KXEAssetBundleCache::SetAssetReleasePriority(const std::string& name, ReleasePriority priority,
                                                  const AssetInfo::Asset& asset) {
    auto* bundle = FindBundleOf(name);
    if (!bundle) return;
    bundle->releasePriority = priority;
    ReleaseAssetReference(name, asset);  // The call also ends the caller's use of the asset.
}

// Whether another cached bundle depends on this one.
bool KXEAssetBundleCache::HasReference(const BundleInfoResource& bundle) const {
    return std::any_of(cachedBundles.begin(), cachedBundles.end(), [&](auto& other) {
        auto& dependencies = other->Info.Dependencies;
        return std::find(dependencies.begin(), dependencies.end(), bundle.Info.Name) != dependencies.end();
    });
}
bool KXEAssetBundleCache::IsReleasable(const BundleInfoResource& bundle, bool atSceneEnd) const {
    return bundle.releasePriority < ReleasePriority::SaveAsset && !HasReference(bundle) &&
           (atSceneEnd ? bundle.CanReleaseOnLevel() : bundle.CanRelease());
}
bool KXEAssetBundleCache::MustKeepFileOpen(const BundleInfoResource& bundle) const {
    // In spite of its name, IsDependency is set when a scene is loaded from the bundle. It is never reset.
    bool hasHadScene = bundle.Info.IsDependency;
    return hasHadScene || bundle.Info.BundlePersistent ||
           bundle.releasePriority == ReleasePriority::SaveBundle || HasReference(bundle);
}

void KXEAssetBundleCache::Remove(size_t index) {
    cachedBundles[index]->ReleaseRedudantInstance(/*releaseAll=*/true);
    cachedBundles.erase(cachedBundles.begin() + index);
}

// Releases one bundle: the least recently accessed of those with the lowest priority. False if none can be.
bool KXEAssetBundleCache::ReleaseOne(bool atSceneEnd) {
    auto releaseOrder = [](auto& bundle) { return std::pair(bundle.releasePriority, bundle.hitTime); };
    std::optional<size_t> first;
    for (size_t i = 0; i < cachedBundles.size(); ++i) {
        auto& bundle = *cachedBundles[i];
        if (!IsReleasable(bundle, atSceneEnd)) continue;
        if (!first || releaseOrder(bundle) < releaseOrder(*cachedBundles[*first])) first = i;
    }
    if (first) Remove(*first);
    return first.has_value();
}

bool KXEAssetBundleCache::IsFilledTo(double shareOfBudget) const {
    return static_cast<double>(CachedSize()) >= static_cast<double>(PreferedCacheSize) * shareOfBudget;
}
bool KXEAssetBundleCache::IsCollectionDue() const {
    return needGC && Clock::SinceStart() - lastGCTime > MinimalGCInterval;
}
void KXEAssetBundleCache::CollectIfDue() {
    if (IsCollectionDue()) DoGC(Collection::IfOverBudget);
}
void KXEAssetBundleCache::TryGC(bool loaderIsFree) {
    needGC = true;  // If no collection can run now, CollectIfDue() runs one once nothing is loading.
    if (loaderIsFree && IsCollectionDue()) DoGC(Collection::EvenWithinBudget);
}
void KXEAssetBundleCache::ForceGC() { DoGC(Collection::AllUnused); }

void KXEAssetBundleCache::DoGC(Collection collection) {
    needGC = false;
    for (auto& bundle : cachedBundles)
        if (bundle->SurvivalTimeExpired() && !MustKeepFileOpen(*bundle)) bundle->file = nullptr;
    if (collection == Collection::IfOverBudget && CachedSize() <= PreferedCacheSize) return;

    lastGCTime = Clock::SinceStart();
    bool allUnused = collection == Collection::AllUnused;
    for (auto& bundle : cachedBundles) bundle->ReleaseRedudantInstance(/*releaseAll=*/allUnused);
    double targetShare = allUnused ? 0 : RegularGCFactor;
    // Release at least one bundle, even if the cache is small enough already.
    while (ReleaseOne(/*atSceneEnd=*/false) && IsFilledTo(targetShare)) continue;
    // Collect again later: more bundles can be released once their survival time is over.
    needGC = CachedSize() > PreferedCacheSize;
}

void KXEAssetBundleCache::ReleaseCacheHasNoReference() {  // called when a scene ends
    if (IsFilledTo(SceneGCFactor)) {
        // First release the scene's own bundles, even those with a high priority or with dependent bundles.
        for (size_t i = cachedBundles.size(); i--;)
            if (cachedBundles[i]->IsSceneBundle && cachedBundles[i]->CanReleaseOnLevel()) Remove(i);
        while (IsFilledTo(SceneGCFactor) && ReleaseOne(/*atSceneEnd=*/true)) continue;
        for (auto& bundle : cachedBundles) bundle->ReleaseRedudantInstance(/*releaseAll=*/true);
    }
    for (auto& bundle : cachedBundles) {
        if (std::exchange(bundle->IsSceneBundle, false)) bundle->Touch();  // was in use until now
        // Bundles that must survive the end of a scene keep their use counts, which protect them in DoGC().
        if (bundle->CanReleaseOnLevel()) bundle->ReleaseInstances();
    }
}

int64_t KXEAssetBundleCache::CachedSize() const {
    return std::accumulate(cachedBundles.begin(), cachedBundles.end(), int64_t{0},
                           [](int64_t sum, auto& bundle) { return sum + bundle->Size(); });
}

std::vector<std::string> KXEAssetBundleCache::DumpCacheInfo() const {
    std::vector<const BundleInfoResource*> sorted;
    for (auto& bundle : cachedBundles) sorted.push_back(bundle.get());
    std::stable_sort(sorted.begin(), sorted.end(), [](auto* a, auto* b) { return a->Size() > b->Size(); });
    auto isReleasable = [this](auto* bundle) { return IsReleasable(*bundle, /*atSceneEnd=*/false); };
    std::vector<std::string> lines{
        Platform::Format("{0:0.00} MB in {1} bundles, {2} releasable",
                         {static_cast<double>(CachedSize()) / 1e6, static_cast<int64_t>(cachedBundles.size()),
                          static_cast<int64_t>(std::count_if(sorted.begin(), sorted.end(), isReleasable))})};
    for (auto* bundle : sorted)
        lines.push_back(Platform::Join(
            bundle->Info.Name, ": ", bundle->Size(), " bytes, ", bundle->assetList.size(), " assets",
            bundle->file ? ", file open" : "", HasReference(*bundle) ? ", needed by other bundles" : "",
            bundle->IsSceneBundle ? ", scene loaded" : "", isReleasable(bundle) ? ", releasable" : ""));
    return lines;
}

}  // namespace EngineCore
