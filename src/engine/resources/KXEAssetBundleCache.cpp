#include "engine/resources/KXEAssetBundleCache.h"

#include <algorithm>
#include <numeric>
#include <optional>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Format.h"

namespace EngineCore {

using Platform::Clock;

// A cached bundle (BundleInfoResource) is a file with the assets that were loaded from it. The cache can
// close the file and keep the assets, or release the whole bundle: DoGC() does both during a scene, and
// ReleaseCacheHasNoReference() releases bundles when a scene ("level") ends.
//
// Each user of a prefab gets an instance of it. Unused instances are kept in a pool for reuse. They are
// called redundant here, as the cache can destroy them at any time.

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
// Destroys unused instances of prefabs: all of them, or all but a few of each prefab.
void BundleInfoResource::ReleaseRedudantInstance(bool releaseAll) {
    for (auto& asset : assetList) asset->ReleaseRedudantAsset(releaseAll);
}
// Sets the use counts of prefabs to 0 when a scene ends, since their instances end with it.
void BundleInfoResource::ReleaseInstances() {
    for (auto& asset : assetList)
        if (asset->NeedInstance()) asset->ResetUseCount();
}
bool BundleInfoResource::SurvivalTimeExpired() const {
    return Clock::SinceStart() - hitTime > MinimalSurvivalTime;
}
// Whether the bundle can be released during a scene: not while one of its assets is in use. IsSceneBundle is
// true while a scene from it is loaded. BundlePersistent keeps the assets and the open file for good,
// AssetPersistent only the assets.
bool BundleInfoResource::CanRelease() const {
    return !IsSceneBundle && !Info.BundlePersistent && !Info.AssetPersistent && SurvivalTimeExpired() &&
           std::all_of(assetList.begin(), assetList.end(),
                       [](auto& asset) { return asset->CanRelease(/*onLevel=*/false); });
}
// Whether it can be released when a scene ends. Assets in use don't prevent that, but fonts do, and prefabs
// whose settings forbid it.
bool BundleInfoResource::CanReleaseOnLevel() const {
    return !Info.BundlePersistent && !Info.AssetPersistent &&
           std::all_of(assetList.begin(), assetList.end(),
                       [](auto& asset) { return asset->CanRelease(/*onLevel=*/true); });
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
    if (added) added->ReleaseAsset();  // if it is a prefab, also destroys its unused instances
    added = std::make_unique<AssetInfo>(name, asset);
}
bool KXEAssetBundleCache::ReleaseAssetReference(const std::string& name, const AssetInfo::Asset& asset) {
    auto* info = FindAsset(name);
    if (!info) return false;
    info->ReleaseAssetReference(asset);
    return true;
}
// Returns whether the asset was cached, even if it stays because it is in use.
bool KXEAssetBundleCache::RemoveAsset(const std::string& name, bool force) {
    auto* info = FindAsset(name);
    if (!info) return false;
    if (force) info->ReleaseRedudantAsset(/*releaseAll=*/true);  // even if the asset itself is in use
    if (!info->CanRelease(/*onLevel=*/false)) return true;
    info->ReleaseAsset();  // drops the asset, and its unused instances if it is a prefab
    auto* bundle = FindBundleOf(name);
    if (bundle && bundle->file) bundle->file->DropFromCache(name);  // The next request reads it again.
    return true;
}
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
// A priority above the default keeps the bundle: SaveAsset its assets, SaveBundle also its open file.
bool KXEAssetBundleCache::MustKeep(const BundleInfoResource& bundle) const {
    return bundle.releasePriority >= ReleasePriority::SaveAsset || HasReference(bundle);
}
// In spite of its name, IsDependency tells that a scene was loaded from the bundle, now or earlier.
bool KXEAssetBundleCache::MustKeepFileOpen(const BundleInfoResource& bundle) const {
    return bundle.Info.BundlePersistent || bundle.Info.IsDependency ||
           bundle.releasePriority == ReleasePriority::SaveBundle || HasReference(bundle);
}

void KXEAssetBundleCache::Remove(size_t index) {
    cachedBundles[index]->ReleaseRedudantInstance(/*releaseAll=*/true);
    cachedBundles.erase(cachedBundles.begin() + index);
}

// Releases a bundle: the lowest priority first, then the least recently accessed. False if none can be.
bool KXEAssetBundleCache::ReleaseOne(bool atSceneEnd) {
    auto releaseOrder = [](auto& bundle) { return std::pair(bundle.releasePriority, bundle.hitTime); };
    std::optional<size_t> first;
    for (size_t i = 0; i < cachedBundles.size(); ++i) {
        auto& bundle = *cachedBundles[i];
        if (MustKeep(bundle) || !(atSceneEnd ? bundle.CanReleaseOnLevel() : bundle.CanRelease())) continue;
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
    needGC = true;  // If no collection can run now, CollectIfDue() runs one later.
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
        // First the bundles of the scene that ends, even if others have a lower priority.
        for (size_t i = cachedBundles.size(); i--;)
            if (cachedBundles[i]->IsSceneBundle && cachedBundles[i]->CanReleaseOnLevel()) Remove(i);
        while (IsFilledTo(SceneGCFactor) && ReleaseOne(/*atSceneEnd=*/true)) continue;
        for (auto& bundle : cachedBundles) bundle->ReleaseRedudantInstance(/*releaseAll=*/true);
    }
    for (auto& bundle : cachedBundles) {
        if (std::exchange(bundle->IsSceneBundle, false)) bundle->Touch();  // was in use until now
        // Bundles that outlast the scene keep their use counts, which protect them in DoGC().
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
    auto isReleasable = [this](const BundleInfoResource* bundle) {
        return !MustKeep(*bundle) && bundle->CanRelease();
    };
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
