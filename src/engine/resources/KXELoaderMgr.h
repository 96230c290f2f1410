#pragma once
#include <vector>

#include "engine/resources/ResourceLoader.h"

namespace EngineCore {

// Brings bundles: the most wanted first, and two at a time.
class KXELoaderMgr {
public:
    explicit KXELoaderMgr(ResourceMgr& mgr) : m_mgr(mgr) {}

    // One that is on its way already only gets more wanted, and so do those that it waits for.
    void AddLoader(const std::string& bundle, LoadPriority priority, bool dependencyResource);
    bool IsFree() const { return mListLoader.empty(); }
    void Update();

private:
    Resource* Hurry(const std::string& bundle, LoadPriority priority);  // none: it isn't on its way

    ResourceMgr& m_mgr;
    std::vector<std::unique_ptr<ResourceLoader>> mListLoader;
};

}  // namespace EngineCore
