#include "engine/resources/KXELoaderMgr.h"

#include <algorithm>

#include "engine/resources/ResourceMgr.h"

namespace EngineCore {

// A bundle is a file with assets. `m_mgr` is the ResourceMgr, which owns all parts of the resource system.

static constexpr int mMaxLoader = 2;  // bundles that are read at the same time

void KXELoaderMgr::AddLoader(const std::string& bundle, LoadPriority priority, bool onlyOpenFile) {
    if (auto* loading = RaisePriorityIfLoading(bundle, priority)) {
        // DependencyResource: only the open file is needed, not its assets, as for a dependency.
        loading->DependencyResource = loading->DependencyResource && onlyOpenFile;
        return;
    }
    // The constructor of ResourceLoader first adds loaders for the bundle's dependencies to the list.
    mListLoader.push_back(std::make_unique<ResourceLoader>(m_mgr, Resource{bundle, priority, onlyOpenFile}));
}

Resource* KXELoaderMgr::RaisePriorityIfLoading(const std::string& bundle, LoadPriority priority) {
    auto found = std::find_if(mListLoader.begin(), mListLoader.end(),
                              [&](auto& loader) { return loader->resource.Name == bundle; });
    if (found == mListLoader.end()) return nullptr;
    auto& resource = (*found)->resource;
    if (resource.Priority < priority) {
        resource.Priority = priority;
        for (auto& dependency : m_mgr.GetBundle(bundle)->Dependencies)
            RaisePriorityIfLoading(dependency, priority);
    }
    return &resource;
}

void KXELoaderMgr::Update() {
    // Loaders that are reading come first: when one finishes, a waiting one can start in the same frame.
    std::stable_sort(mListLoader.begin(), mListLoader.end(), [](auto& a, auto& b) {
        return std::pair(a->IsReading(), a->resource.Priority) >
               std::pair(b->IsReading(), b->resource.Priority);
    });
    auto runningReads =
        std::count_if(mListLoader.begin(), mListLoader.end(), [](auto& l) { return l->IsReading(); });
    for (size_t i = 0; i < mListLoader.size();) {
        auto& loader = *mListLoader[i];
        runningReads -= loader.IsReading();  // This loader's own read doesn't count for the limit.
        if (runningReads < mMaxLoader) loader.Update();
        runningReads += loader.IsReading();
        if (!loader.IsAllDone()) {
            ++i;
            continue;
        }
        auto finished = std::move(mListLoader[i]);
        mListLoader.erase(mListLoader.begin() + static_cast<ptrdiff_t>(i));
        m_mgr.cacheMgr.OnLoadAssetBundle(finished->resource);  // may add loaders to the list
    }
}

}  // namespace EngineCore
