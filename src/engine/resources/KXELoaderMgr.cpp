#include "engine/resources/KXELoaderMgr.h"

#include <algorithm>

#include "engine/resources/ResourceMgr.h"

namespace EngineCore {

static constexpr int mMaxLoader = 2;  // bundles (files with assets) that are read at the same time

void KXELoaderMgr::AddLoader(const std::string& bundle, LoadPriority priority, bool onlyOpenFile) {
    if (auto* loading = RaisePriorityIfLoading(bundle, priority)) {
        // DependencyResource: whether all requests so far need only the open file, not the assets in it.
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
    // Loaders that are reading come first: if one of them finishes, a waiting loader can start in the same
    // frame. The waiting loaders follow by priority.
    std::stable_sort(mListLoader.begin(), mListLoader.end(), [](auto& a, auto& b) {
        return std::pair(a->IsReading(), a->resource.Priority) >
               std::pair(b->IsReading(), b->resource.Priority);
    });
    auto runningReads =
        std::count_if(mListLoader.begin(), mListLoader.end(), [](auto& l) { return l->IsReading(); });
    for (size_t i = 0; i < mListLoader.size();) {
        auto& loader = *mListLoader[i];
        runningReads -= loader.IsReading();  // counts only the others while this one is updated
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
