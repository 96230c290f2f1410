#include "engine/resources/BundleCache.h"

#include <algorithm>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Format.h"

namespace EngineCore {

using Platform::Clock;

namespace {
constexpr double survivalTime = 15;  // seconds that an untouched bundle is safe

bool IsUntouched(const CachedBundle& bundle) { return Clock::SinceStart() - bundle.touched > survivalTime; }
bool IsUnused(const CachedBundle& bundle) {
    return !bundle.isScene && IsUntouched(bundle) &&
           std::all_of(bundle.assets.begin(), bundle.assets.end(), [](auto& a) { return a->CanRelease(); });
}

bool StaysWhenSceneLeaves(const CachedBundle& bundle) {
    return bundle.isPersistent || std::any_of(bundle.assets.begin(), bundle.assets.end(),
                                              [](auto& a) { return a->StaysWhenSceneLeaves(); });
}
}  // namespace

AssetRecord* CachedBundle::Find(const std::string& asset) const {
    auto found =
        std::find_if(assets.begin(), assets.end(), [&](auto& record) { return record->Name() == asset; });
    return found == assets.end() ? nullptr : found->get();
}
void CachedBundle::Touch() { touched = Clock::SinceStart(); }

CachedBundle* BundleCache::Find(const std::string& name) const {
    auto found = std::find_if(m_bundles.begin(), m_bundles.end(), [&](auto& b) { return b->name == name; });
    return found == m_bundles.end() ? nullptr : found->get();
}

CachedBundle& BundleCache::Add(CachedBundle bundle) {
    m_size += bundle.size;
    m_changed = true;
    bundle.Touch();
    return *m_bundles.emplace_back(std::make_unique<CachedBundle>(std::move(bundle)));
}

bool BundleCache::IsNeeded(const CachedBundle& bundle) const {
    return std::any_of(m_bundles.begin(), m_bundles.end(), [&](auto& other) {
        auto& needs = other->dependencies;
        return std::find(needs.begin(), needs.end(), bundle.name) != needs.end();
    });
}
bool BundleCache::MayGo(const CachedBundle& bundle) const {
    return !bundle.isPersistent && bundle.releasePriority < ReleasePriority::SaveAsset && !IsNeeded(bundle);
}

void BundleCache::Remove(size_t index) {
    m_size -= m_bundles[index]->size;
    m_bundles.erase(m_bundles.begin() + index);
}

// Lets go of the least dear first, and of the longest untouched among them, until the cache is small enough.
template <class IsFree>
void BundleCache::Release(double targetSize, bool oneAtLeast, IsFree isFree) {
    while (oneAtLeast || static_cast<double>(m_size) >= targetSize) {
        auto rank = [&](size_t i) { return std::pair(m_bundles[i]->releasePriority, m_bundles[i]->touched); };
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

void BundleCache::TryGC(bool loaderIsFree) {
    m_changed = true;
    if (loaderIsFree) Collect(Wish::OneLess);
}
void BundleCache::ForceGC() { Collect(Wish::AllThatCanGo); }
void BundleCache::CollectIfDue() { Collect(Wish::WithinBudget); }

void BundleCache::Collect(Wish wish) {
    bool all = wish == Wish::AllThatCanGo;
    bool isDue = m_changed && Clock::SinceStart() - m_lastCollection > MinimalGCInterval;
    if (!isDue && !all) return;
    m_changed = false;
    for (auto& bundle : m_bundles)
        if (!bundle->isPersistent && !bundle->holdsScene && IsUntouched(*bundle) && !IsNeeded(*bundle) &&
            bundle->releasePriority != ReleasePriority::SaveBundle)
            bundle->file = nullptr;
    if (m_size <= PreferedCacheSize && wish == Wish::WithinBudget) return;

    m_lastCollection = Clock::SinceStart();
    Release(all ? 0 : static_cast<double>(PreferedCacheSize) * RegularGCFactor, true, IsUnused);
}

void BundleCache::LeaveScene() {
    double target = static_cast<double>(PreferedCacheSize) * SceneGCFactor;
    if (static_cast<double>(m_size) >= target) {
        for (size_t i = m_bundles.size(); i--;)
            if (m_bundles[i]->isScene && !StaysWhenSceneLeaves(*m_bundles[i])) Remove(i);
        Release(target, false, [](const CachedBundle& bundle) { return !StaysWhenSceneLeaves(bundle); });
    }
    for (auto& bundle : m_bundles) {
        if (std::exchange(bundle->isScene, false)) bundle->Touch();
        if (!StaysWhenSceneLeaves(*bundle))
            for (auto& asset : bundle->assets)
                if (asset->NeedsInstance()) asset->ForgetUses();
    }
}

std::vector<std::string> BundleCache::DumpCacheInfo() const {
    std::vector<const CachedBundle*> sorted;
    for (auto& bundle : m_bundles) sorted.push_back(bundle.get());
    std::stable_sort(sorted.begin(), sorted.end(), [](auto* a, auto* b) { return a->size > b->size; });
    auto canGo = [this](const CachedBundle* bundle) { return MayGo(*bundle) && IsUnused(*bundle); };
    std::vector<std::string> lines{
        Platform::Format("{0:0.00} MB in {1} bundles, {2} can go",
                         {static_cast<double>(m_size) / 1e6, static_cast<int64_t>(m_bundles.size()),
                          static_cast<int64_t>(std::count_if(sorted.begin(), sorted.end(), canGo))})};
    for (auto* bundle : sorted)
        lines.push_back(Platform::Join(bundle->name, ": ", bundle->size, " bytes, ", bundle->assets.size(),
                                       " assets", bundle->file ? ", file open" : "",
                                       IsNeeded(*bundle) ? ", needed by others" : "",
                                       bundle->isScene ? ", plays" : "", canGo(bundle) ? ", can go" : ""));
    return lines;
}

}  // namespace EngineCore
