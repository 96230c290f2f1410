#pragma once
#include <vector>

#include "engine/resources/ResourceLoader.h"

namespace EngineCore {

// Loads bundles by priority, two at a time.
class KXELoaderMgr {
public:
    explicit KXELoaderMgr(ResourceMgr& mgr) : m_mgr(mgr) {}

    // If the bundle is loading already, this raises its priority and that of its dependencies if necessary.
    void AddLoader(const std::string& bundle, LoadPriority priority, bool fileOnly);
    bool IsFree() const { return mListLoader.empty(); }
    void Update();

private:
    Resource* RaisePriority(const std::string& bundle, LoadPriority priority);  // null if it isn't loading

    ResourceMgr& m_mgr;
    std::vector<std::unique_ptr<ResourceLoader>> mListLoader;
};

}  // namespace EngineCore
