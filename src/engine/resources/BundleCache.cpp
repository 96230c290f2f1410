#include "engine/resources/BundleCache.h"

#include <algorithm>

#include "platform/Clock.h"

namespace EngineCore {

using Platform::Clock;

namespace {
constexpr int64_t budget = 16 << 20;      // bytes
constexpr double targetShare = 0.8;       // of the budget, to stop at
constexpr double survivalTime = 15;       // seconds that an untouched bundle is safe
constexpr double collectionInterval = 5;  // seconds
constexpr size_t pooledInstances = 5;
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

// Lets go of the longest untouched first, until the cache is well within its budget.
template <class MayGo>
void BundleCache::Release(bool oneAtLeast, MayGo mayGo) {
    while (oneAtLeast || m_size >= budget * targetShare) {
        size_t oldest = m_bundles.size();
        for (size_t i = 0; i < m_bundles.size(); ++i)
            if (!m_bundles[i]->isPersistent && !IsNeeded(*m_bundles[i]) && mayGo(*m_bundles[i]) &&
                (oldest == m_bundles.size() || m_bundles[i]->touched < m_bundles[oldest]->touched))
                oldest = i;
        if (oldest == m_bundles.size()) return;
        for (auto& asset : m_bundles[oldest]->assets) asset->TrimPool(0);
        m_size -= m_bundles[oldest]->size;
        m_bundles.erase(m_bundles.begin() + oldest);
        oneAtLeast = false;
    }
}

void BundleCache::Forget(const std::string& name) {
    std::erase_if(m_bundles, [&](auto& bundle) {
        if (bundle->name != name) return false;
        for (auto& asset : bundle->assets) asset->TrimPool(0);
        m_size -= bundle->size;
        return true;
    });
}

bool BundleCache::IsDue() const { return Clock::SinceStart() - m_lastCollection > collectionInterval; }

void BundleCache::AskToCollect(bool loaderIsFree) {
    m_changed = true;
    if (!loaderIsFree || !IsDue()) return;
    m_changed = false;
    Collect();
}

void BundleCache::CollectIfDue() {
    if (!m_changed || !IsDue()) return;
    m_changed = false;
    for (auto& bundle : m_bundles)
        if (!bundle->isPersistent && !bundle->holdsScene && !IsNeeded(*bundle) &&
            Clock::SinceStart() - bundle->touched > survivalTime)
            bundle->file = nullptr;
    if (m_size > budget) Collect();
}

void BundleCache::Collect() {
    m_lastCollection = Clock::SinceStart();
    for (auto& bundle : m_bundles)
        for (auto& asset : bundle->assets) asset->TrimPool(pooledInstances);
    Release(true, [](const CachedBundle& bundle) {
        return !bundle.isScene && Clock::SinceStart() - bundle.touched > survivalTime &&
               std::all_of(bundle.assets.begin(), bundle.assets.end(),
                           [](auto& a) { return a->CanRelease(); });
    });
}

void BundleCache::LeaveScene() {
    auto staysWith = [](const CachedBundle& bundle) {
        return std::any_of(bundle.assets.begin(), bundle.assets.end(),
                           [](auto& a) { return a->StaysWhenSceneLeaves(); });
    };
    if (m_size >= budget * targetShare)
        Release(false, [&](const CachedBundle& bundle) { return !staysWith(bundle); });
    for (auto& bundle : m_bundles) {
        if (std::exchange(bundle->isScene, false)) bundle->Touch();
        if (!staysWith(*bundle))
            for (auto& asset : bundle->assets)
                if (asset->NeedsInstance()) asset->ForgetUses();
    }
}

}  // namespace EngineCore
