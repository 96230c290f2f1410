#pragma once
#include <set>

#include "engine/resources/Resource.h"
#include "platform/system/Transfer.h"

namespace EngineCore {

class ResourceMgr;

// Brings a bundle: its file is read and opened beside the main thread, once the bundles that it depends on
// are there. A read that stalls starts over.
class ResourceLoader {
public:
    ResourceLoader(ResourceMgr& mgr, Resource wanted);

    Resource resource;

    void Update();
    bool IsReading() const { return mState == MultiLoaderState::Load; }
    bool IsAllDone() const { return mState == MultiLoaderState::Done; }

private:
    enum class MultiLoaderState { Preload, Load, Done };
    struct Opened {
        std::shared_ptr<Platform::Bundle> bundle;
        std::string error;
    };
    void BeginLoad();
    bool IsStalled();
    void NameWhatIsBroken() const;

    ResourceMgr& m_mgr;
    MultiLoaderState mState = MultiLoaderState::Preload;
    std::shared_ptr<std::set<std::string>> pendingDependencies =
        std::make_shared<std::set<std::string>>();  // shared with their answers
    std::string mRealName;                          // the file's
    std::shared_ptr<Platform::Transfer> m_transfer;
    std::shared_ptr<Opened> m_opened;  // filled beside the main thread
    float mLastProgress = 0;
    double m_moved = 0;  // real seconds since the start, at the last progress
};

}  // namespace EngineCore
