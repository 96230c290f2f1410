#pragma once
#include <set>

#include "engine/resources/Resource.h"
#include "platform/system/Transfer.h"

namespace EngineCore {

class ResourceMgr;

// Loads the file of a bundle after those of its dependencies. A worker thread reads and opens it. A read that
// makes no progress is restarted.
class ResourceLoader {
public:
    ResourceLoader(ResourceMgr& mgr, Resource requested);

    Resource resource;  // the requested bundle, and its open file once IsAllDone() is true

    void Update();  // starts the read once the dependencies have loaded, and checks its progress
    bool IsReading() const { return mState == MultiLoaderState::Load; }
    bool IsAllDone() const { return mState == MultiLoaderState::Done; }

private:
    enum class MultiLoaderState {
        Preload,  // waits for the dependencies
        Load,     // reads the file
        Done,
    };
    struct OpenResult {
        std::shared_ptr<Platform::Bundle> bundle;  // null if the file can't be used
        std::string error;
        bool matchesMap = false;  // whether the file has the content that the bundle map describes
    };
    void BeginLoad();
    bool IsProgressing();  // false if the read has stalled
    void HandleBrokenFile() const;

    ResourceMgr& m_mgr;
    MultiLoaderState mState = MultiLoaderState::Preload;
    std::shared_ptr<std::set<std::string>> pendingDependencies =
        std::make_shared<std::set<std::string>>();  // shared with the callbacks of their requests
    std::string mRealName;                          // name of the bundle's file
    std::shared_ptr<Platform::Transfer> m_transfer;
    std::shared_ptr<OpenResult> m_openResult;  // written by a worker thread
    float mLastProgress = 0;                   // from 0 to 1
    double m_lastProgressTime = 0;             // time of the last progress, from Clock::SinceStart()
};

}  // namespace EngineCore
