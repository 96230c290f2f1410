#include "engine/resources/KXEAssetBundleCache.h"

#include <algorithm>
#include <numeric>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Format.h"

namespace EngineCore {

using Platform::Clock;

// BundleInfoResource is a cached bundle: a file and the assets that were loaded from it.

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
// Destroys unused instances of prefabs, which are kept for reuse: all of them, or all but a few.
void BundleInfoResource::ReleaseRedudantInstance(bool releaseAll) {
    for (auto& asset : assetList) asset->ReleaseRedudantAsset(releaseAll);
}
// Instances end with their scene, and then no longer count as uses of the prefab.
void BundleInfoResource::ReleaseInstances() {
    for (auto& asset : assetList)
        if (asset->NeedInstance()) asset->ResetUseCount();
}
bool BundleInfoResource::SurvivalTimeExpired() const {
    return Clock::SinceStart() - hitTime > MinimalSurvivalTime;
}
// BundlePersistent keeps the assets and the open file, AssetPersistent only the assets.
bool BundleInfoResource::CanRelease() const {
    return !IsSceneBundle && !Info.BundlePersistent && !Info.AssetPersistent && SurvivalTimeExpired() &&
           std::all_of(assetList.begin(), assetList.end(),
                       [](auto& asset) { return asset->CanRelease(/*onLevel=*/false); });
}
// Whether the bundle can be released when a scene ("level") ends. Assets in use don't prevent that, but fonts
// do, and prefabs whose settings forbid it.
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
    if (auto* bundle = Find(m_bundleOfAsset.GetBundleName(name))) return bundle->Find(name);
    auto added = addedAssets.find(name);  // the assets without a bundle, from AddAsset()
    return added == addedAssets.end() ? nullptr : added->second.get();
}
AssetInfo* KXEAssetBundleCache::GetAssetInCache(const std::string& name) {
    if (auto* bundle = Find(m_bundleOfAsset.GetBundleName(name))) bundle->Touch();
    return FindAsset(name);
}
void KXEAssetBundleCache::AddAsset(const std::string& name, const AssetInfo::Asset& asset) {
    auto& added = addedAssets[name];
    if (added) added->ReleaseAsset();  // destroys unused instances of the replaced prefab
    added = std::make_unique<AssetInfo>(name, asset);
}
bool KXEAssetBundleCache::ReleaseAssetReference(const std::string& name, const AssetInfo::Asset& asset) {
    auto* info = FindAsset(name);
    if (!info) return false;
    info->ReleaseAssetReference(asset);
    return true;
}
bool KXEAssetBundleCache::RemoveAsset(const std::string& name, bool force) {
    auto* info = FindAsset(name);
    if (!info) return false;
    if (force) info->ReleaseRedudantAsset(/*releaseAll=*/true);
    if (!info->CanRelease(/*onLevel=*/false)) return true;  // cached, but in use
    info->ReleaseAsset();
    auto* bundle = Find(m_bundleOfAsset.GetBundleName(name));
    if (bundle && bundle->file) bundle->file->DropFromCache(name);  // The next request reads it again.
    return true;
}
void KXEAssetBundleCache::SetAssetReleasePriority(const std::string& name, ReleasePriority priority,
                                                  const AssetInfo::Asset& asset) {
    auto* bundle = Find(m_bundleOfAsset.GetBundleName(name));
    if (!bundle) return;
    bundle->releasePriority = priority;
    ReleaseAssetReference(name, asset);  // The call also ends the caller's use of the asset.
}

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

void KXEAssetBundleCache::Remove(size_t index) {
    cachedBundles[index]->ReleaseRedudantInstance(/*releaseAll=*/true);
    cachedBundles.erase(cachedBundles.begin() + index);
}

// Releases bundles until the cache is smaller than targetSize: the lowest priority first, then the least
// recently accessed. With atLeastOne, releases a bundle even if the cache is small enough already.
template <class Condition>
void KXEAssetBundleCache::Release(double targetSize, bool atLeastOne, Condition canRelease) {
    while (atLeastOne || static_cast<double>(CachedSize()) >= targetSize) {
        auto releaseOrder = [&](size_t i) {
            return std::pair(cachedBundles[i]->releasePriority, cachedBundles[i]->hitTime);
        };
        const size_t none = cachedBundles.size();
        size_t first = none;
        for (size_t i = 0; i < cachedBundles.size(); ++i)
            if (!MustKeep(*cachedBundles[i]) && canRelease(*cachedBundles[i]) &&
                (first == none || releaseOrder(i) < releaseOrder(first)))
                first = i;
        if (first == none) return;
        Remove(first);
        atLeastOne = false;
    }
}

void KXEAssetBundleCache::TryGC(bool loaderIsFree) {
    needGC = true;  // If files are loading, or after a recent collection, CollectIfDue() collects later.
    if (loaderIsFree) DoGC(Collection::EvenWithinBudget);
}
void KXEAssetBundleCache::ForceGC() { DoGC(Collection::ReleaseAll); }
void KXEAssetBundleCache::CollectIfDue() { DoGC(Collection::IfOverBudget); }

void KXEAssetBundleCache::DoGC(Collection collection) {
    bool releaseAll = collection == Collection::ReleaseAll;
    bool isDue = needGC && Clock::SinceStart() - lastGCTime > MinimalGCInterval;
    if (!isDue && !releaseAll) return;
    needGC = false;
    // Close files that weren't accessed recently. Loaded assets stay. In spite of its name, IsDependency
    // means that a scene was loaded from the bundle. HasReference() tells whether other bundles depend on it.
    for (auto& bundle : cachedBundles)
        if (!bundle->Info.BundlePersistent && !bundle->Info.IsDependency && bundle->SurvivalTimeExpired() &&
            !HasReference(*bundle) && bundle->releasePriority != ReleasePriority::SaveBundle)
            bundle->file = nullptr;
    if (CachedSize() <= PreferedCacheSize && collection == Collection::IfOverBudget) return;

    lastGCTime = Clock::SinceStart();
    for (auto& bundle : cachedBundles) bundle->ReleaseRedudantInstance(/*releaseAll=*/releaseAll);
    double targetSize = releaseAll ? 0 : static_cast<double>(PreferedCacheSize) * RegularGCFactor;
    Release(targetSize, /*atLeastOne=*/true, [](auto& bundle) { return bundle.CanRelease(); });
    // Collect again later: more bundles can be released once their survival time is over.
    needGC = CachedSize() > PreferedCacheSize;
}

void KXEAssetBundleCache::ReleaseCacheHasNoReference() {  // called when a scene ends
    double targetSize = static_cast<double>(PreferedCacheSize) * SceneGCFactor;
    if (static_cast<double>(CachedSize()) >= targetSize) {
        // First the bundles of the scene that ends, even if others have a lower priority.
        for (size_t i = cachedBundles.size(); i--;)
            if (cachedBundles[i]->IsSceneBundle && cachedBundles[i]->CanReleaseOnLevel()) Remove(i);
        Release(targetSize, /*atLeastOne=*/false, [](auto& bundle) { return bundle.CanReleaseOnLevel(); });
        for (auto& bundle : cachedBundles) bundle->ReleaseRedudantInstance(/*releaseAll=*/true);
    }
    for (auto& bundle : cachedBundles) {
        if (std::exchange(bundle->IsSceneBundle, false)) bundle->Touch();  // was in use until now
        // The other bundles must stay: their use counts protect them from the next collections.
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
