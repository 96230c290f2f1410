#pragma once
#include <vector>

#include "engine/resources/ResourceLoader.h"

namespace EngineCore {

// Brings bundles: the most wanted first, and two at a time.
class KXELoaderMgr {
public:
    explicit KXELoaderMgr(ResourceMgr& mgr) : m_mgr(mgr) {}

    // One that is on its way already only gets more wanted.
    void AddLoader(const std::string& bundle, LoadPriority priority, bool dependencyResource);
    bool IsFree() const { return mListLoader.empty(); }
    void Update();

private:
    ResourceMgr& m_mgr;
    std::vector<std::unique_ptr<ResourceLoader>> mListLoader;
};

}  // namespace EngineCore
