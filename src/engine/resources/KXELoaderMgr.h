#pragma once
#include <vector>

#include "engine/resources/ResourceLoader.h"

namespace EngineCore {

// Loads bundles by priority, two at a time.
class KXELoaderMgr {
public:
    explicit KXELoaderMgr(ResourceMgr& mgr) : m_mgr(mgr) {}

    // If the bundle is loading already, this raises its priority and that of its dependencies if necessary.
    // With onlyOpenFile, its file is opened, but no assets are loaded from it.
    void AddLoader(const std::string& bundle, LoadPriority priority, bool onlyOpenFile);
    bool IsFree() const { return mListLoader.empty(); }
    void Update();

private:
    Resource* FindRequest(const std::string& bundle) const;        // null if the bundle isn't loading
    void RaisePriority(Resource& request, LoadPriority priority);  // also that of its dependencies

    ResourceMgr& m_mgr;
    std::vector<std::unique_ptr<ResourceLoader>> mListLoader;
};

}  // namespace EngineCore
