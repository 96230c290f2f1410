#include "engine/resources/KXELoaderMgr.h"

#include <algorithm>

#include "engine/resources/ResourceMgr.h"

namespace EngineCore {

static constexpr int mMaxLoader = 2;

void KXELoaderMgr::AddLoader(const std::string& bundle, LoadPriority priority, bool dependencyResource) {
    if (auto* known = RaisePriority(bundle, priority)) {
        known->DependencyResource = known->DependencyResource && dependencyResource;
        return;
    }
    // The loader's constructor adds loaders for the bundle's dependencies, which must come first.
    mListLoader.push_back(
        std::make_unique<ResourceLoader>(m_mgr, Resource{bundle, priority, dependencyResource}));
}

Resource* KXELoaderMgr::RaisePriority(const std::string& bundle, LoadPriority priority) {
    auto found = std::find_if(mListLoader.begin(), mListLoader.end(),
                              [&](auto& loader) { return loader->resource.Name == bundle; });
    if (found == mListLoader.end()) return nullptr;
    auto& resource = (*found)->resource;
    if (resource.Priority < priority) {
        resource.Priority = priority;
        for (auto& needed : m_mgr.rbl.GetBundle(bundle)->Dependencies) RaisePriority(needed, priority);
    }
    return &resource;
}

void KXELoaderMgr::Update() {
    // Running reads come first, so that they count when the loop decides whether another one can start.
    std::stable_sort(mListLoader.begin(), mListLoader.end(), [](auto& a, auto& b) {
        return std::pair(a->IsReading(), a->resource.Priority) >
               std::pair(b->IsReading(), b->resource.Priority);
    });
    auto reading =
        std::count_if(mListLoader.begin(), mListLoader.end(), [](auto& l) { return l->IsReading(); });
    for (size_t i = 0; i < mListLoader.size();) {
        auto& loader = *mListLoader[i];
        reading -= loader.IsReading();
        if (reading < mMaxLoader) loader.Update();
        reading += loader.IsReading();
        if (!loader.IsAllDone()) {
            ++i;
            continue;
        }
        auto done = std::move(mListLoader[i]);
        mListLoader.erase(mListLoader.begin() + static_cast<ptrdiff_t>(i));
        m_mgr.cacheMgr.OnLoadAssetBundle(done->resource);  // may add loaders
    }
}

}  // namespace EngineCore
