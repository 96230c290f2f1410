#include "engine/resources/KXEAssetBundleCache.h"

#include <algorithm>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Format.h"

namespace EngineCore {

using Platform::Clock;

static bool IsUnused(const BundleInfoResource& bundle) {
    return !bundle.IsSceneBundle && bundle.SurvivalTimeExpired() &&
           std::all_of(bundle.assetList.begin(), bundle.assetList.end(),
                       [](auto& asset) { return asset->CanRelease(); });
}

AssetInfo* BundleInfoResource::Find(const std::string& asset) const {
    auto found =
        std::find_if(assetList.begin(), assetList.end(), [&](auto& info) { return info->Name() == asset; });
    return found == assetList.end() ? nullptr : found->get();
}
void BundleInfoResource::Touch() { hitTime = Clock::SinceStart(); }
bool BundleInfoResource::SurvivalTimeExpired() const {
    return Clock::SinceStart() - hitTime > MinimalSurvivalTime;
}
bool BundleInfoResource::CanReleaseOnLevel() const {
    return !isPersistent && std::all_of(assetList.begin(), assetList.end(),
                                        [](auto& asset) { return asset->CanReleaseOnLevel(); });
}

BundleInfoResource* KXEAssetBundleCache::Find(const std::string& name) const {
    auto found = std::find_if(m_bundles.begin(), m_bundles.end(), [&](auto& b) { return b->name == name; });
    return found == m_bundles.end() ? nullptr : found->get();
}

BundleInfoResource& KXEAssetBundleCache::CacheAssetBundle(BundleInfoResource bundle) {
    m_size += bundle.size;
    m_changed = true;
    bundle.Touch();
    return *m_bundles.emplace_back(std::make_unique<BundleInfoResource>(std::move(bundle)));
}

bool KXEAssetBundleCache::HasReference(const BundleInfoResource& bundle) const {
    return std::any_of(m_bundles.begin(), m_bundles.end(), [&](auto& other) {
        auto& needs = other->dependencies;
        return std::find(needs.begin(), needs.end(), bundle.name) != needs.end();
    });
}
bool KXEAssetBundleCache::MayGo(const BundleInfoResource& bundle) const {
    return !bundle.isPersistent && bundle.releasePriority < ReleasePriority::SaveAsset &&
           !HasReference(bundle);
}

void KXEAssetBundleCache::Remove(size_t index) {
    m_size -= m_bundles[index]->size;
    m_bundles.erase(m_bundles.begin() + index);
}

// Lets go of the least dear first, and of the longest untouched among them, until the cache is small enough.
template <class IsFree>
void KXEAssetBundleCache::Release(double targetSize, bool oneAtLeast, IsFree isFree) {
    while (oneAtLeast || static_cast<double>(m_size) >= targetSize) {
        auto rank = [&](size_t i) { return std::pair(m_bundles[i]->releasePriority, m_bundles[i]->hitTime); };
        size_t next = m_bundles.size();
        for (size_t i = 0; i < m_bundles.size(); ++i)
            if (MayGo(*m_bundles[i]) && isFree(*m_bundles[i]) &&
                (next == m_bundles.size() || rank(i) < rank(next)))
                next = i;
        if (next == m_bundles.size()) return;
        Remove(next);
        oneAtLeast = false;
    }
}

void KXEAssetBundleCache::TryGC(bool loaderIsFree) {
    m_changed = true;
    if (loaderIsFree) DoGC(Wish::OneLess);
}
void KXEAssetBundleCache::ForceGC() { DoGC(Wish::AllThatCanGo); }
void KXEAssetBundleCache::CollectIfDue() { DoGC(Wish::WithinBudget); }

void KXEAssetBundleCache::DoGC(Wish wish) {
    bool all = wish == Wish::AllThatCanGo;
    bool isDue = m_changed && Clock::SinceStart() - m_lastCollection > MinimalGCInterval;
    if (!isDue && !all) return;
    m_changed = false;
    for (auto& bundle : m_bundles)
        if (!bundle->isPersistent && !bundle->holdsScene && bundle->SurvivalTimeExpired() &&
            !HasReference(*bundle) && bundle->releasePriority != ReleasePriority::SaveBundle)
            bundle->file = nullptr;
    if (m_size <= PreferedCacheSize && wish == Wish::WithinBudget) return;

    m_lastCollection = Clock::SinceStart();
    Release(all ? 0 : static_cast<double>(PreferedCacheSize) * RegularGCFactor, true, IsUnused);
}

void KXEAssetBundleCache::ReleaseCacheHasNoReference() {
    double target = static_cast<double>(PreferedCacheSize) * SceneGCFactor;
    if (static_cast<double>(m_size) >= target) {
        for (size_t i = m_bundles.size(); i--;)
            if (m_bundles[i]->IsSceneBundle && m_bundles[i]->CanReleaseOnLevel()) Remove(i);
        Release(target, false, [](auto& bundle) { return bundle.CanReleaseOnLevel(); });
    }
    for (auto& bundle : m_bundles) {
        if (std::exchange(bundle->IsSceneBundle, false)) bundle->Touch();
        if (bundle->CanReleaseOnLevel())
            for (auto& asset : bundle->assetList)
                if (asset->NeedInstance()) asset->ForgetUses();
    }
}

std::vector<std::string> KXEAssetBundleCache::DumpCacheInfo() const {
    std::vector<const BundleInfoResource*> sorted;
    for (auto& bundle : m_bundles) sorted.push_back(bundle.get());
    std::stable_sort(sorted.begin(), sorted.end(), [](auto* a, auto* b) { return a->size > b->size; });
    auto canGo = [this](const BundleInfoResource* bundle) { return MayGo(*bundle) && IsUnused(*bundle); };
    std::vector<std::string> lines{
        Platform::Format("{0:0.00} MB in {1} bundles, {2} can go",
                         {static_cast<double>(m_size) / 1e6, static_cast<int64_t>(m_bundles.size()),
                          static_cast<int64_t>(std::count_if(sorted.begin(), sorted.end(), canGo))})};
    for (auto* bundle : sorted)
        lines.push_back(Platform::Join(
            bundle->name, ": ", bundle->size, " bytes, ", bundle->assetList.size(), " assets",
            bundle->file ? ", file open" : "", HasReference(*bundle) ? ", needed by others" : "",
            bundle->IsSceneBundle ? ", plays" : "", canGo(bundle) ? ", can go" : ""));
    return lines;
}

}  // namespace EngineCore
