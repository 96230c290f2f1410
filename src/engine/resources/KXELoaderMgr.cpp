#include "engine/resources/KXELoaderMgr.h"

#include <algorithm>

#include "engine/resources/ResourceMgr.h"

namespace EngineCore {

// Each requested bundle (a file with assets) has a ResourceLoader. It waits until the bundle's dependencies
// have loaded, then reads and opens the file. A loader that is done is removed, and cacheMgr (a
// KXEAssetBundleCacheManager) gets the open file, to load assets from it.

static constexpr int mMaxLoader = 2;  // files that are read at the same time

void KXELoaderMgr::AddLoader(const std::string& bundle, LoadPriority priority, bool onlyOpenFile) {
    if (auto* request = FindRequest(bundle)) {
        RaisePriority(*request, priority);
        // DependencyResource stores onlyOpenFile. It stays true while no request needs the assets.
        request->DependencyResource = request->DependencyResource && onlyOpenFile;
        return;
    }
    // The constructor of ResourceLoader first adds loaders for the bundle's dependencies to the list.
    mListLoader.push_back(std::make_unique<ResourceLoader>(m_mgr, Resource{bundle, priority, onlyOpenFile}));
}

Resource* KXELoaderMgr::FindRequest(const std::string& bundle) const {
    auto found = std::find_if(mListLoader.begin(), mListLoader.end(),
                              [&](auto& loader) { return loader->resource.Name == bundle; });
    return found == mListLoader.end() ? nullptr : &(*found)->resource;
}
void KXELoaderMgr::RaisePriority(Resource& request, LoadPriority priority) {
    if (request.Priority >= priority) return;
    request.Priority = priority;
    for (auto& dependency : m_mgr.GetBundle(request.Name)->Dependencies)
        if (auto* loading = FindRequest(dependency)) RaisePriority(*loading, priority);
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
        bool wasReading = loader.IsReading();
        if (wasReading || runningReads < mMaxLoader) loader.Update();  // may start or end a read
        runningReads += loader.IsReading() - wasReading;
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
