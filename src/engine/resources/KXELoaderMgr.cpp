#include "engine/resources/KXELoaderMgr.h"

#include <algorithm>

#include "engine/resources/ResourceMgr.h"

namespace EngineCore {

static constexpr int mMaxLoader = 2;

void KXELoaderMgr::AddLoader(const std::string& bundle, LoadPriority priority, bool dependencyResource) {
    for (auto& loader : m_loaders) {
        if (loader->Name != bundle) continue;
        loader->Priority = std::max(loader->Priority, priority);
        loader->DependencyResource = loader->DependencyResource && dependencyResource;
        return;
    }
    // Those that it depends on come before it.
    m_loaders.push_back(std::make_unique<Resource>(m_mgr, bundle, priority, dependencyResource));
}

void KXELoaderMgr::Update() {
    std::stable_sort(m_loaders.begin(), m_loaders.end(),
                     [](auto& a, auto& b) { return a->Priority > b->Priority; });
    auto reading = std::count_if(m_loaders.begin(), m_loaders.end(), [](auto& l) { return l->IsReading(); });
    for (size_t i = 0; i < m_loaders.size();) {
        auto& loader = *m_loaders[i];
        reading -= loader.IsReading();
        if (reading < mMaxLoader) loader.Update();
        reading += loader.IsReading();
        if (!loader.ResOK()) {
            ++i;
            continue;
        }
        auto done = std::move(m_loaders[i]);
        m_loaders.erase(m_loaders.begin() + static_cast<ptrdiff_t>(i));
        m_mgr.cacheMgr.OnLoadAssetBundle(*done);  // may ask for others
    }
}

}  // namespace EngineCore
