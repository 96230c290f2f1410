#pragma once
#include <memory>
#include <set>
#include <string>

#include "engine/kernel/LoadPriority.h"
#include "platform/assets/Bundle.h"
#include "platform/system/Transfer.h"

namespace EngineCore {

class ResourceMgr;

// A bundle on its way: its file is read and opened beside the main thread, once the bundles that it depends
// on are there. A read that stalls starts over.
class Resource {
public:
    Resource(ResourceMgr& mgr, const std::string& name, LoadPriority priority, bool dependencyResource);

    const std::string Name;
    LoadPriority Priority;
    bool DependencyResource;  // the bundle alone is wanted, and none of its assets yet

    void Update();
    bool IsReading() const { return m_state == State::Load; }
    bool ResOK() const { return m_state == State::Done; }
    // Once done. None when the file is missing or broken: an error line has named it then.
    const std::shared_ptr<Platform::Bundle>& AssetBundle() const { return m_opened->bundle; }

private:
    struct Opened {
        std::shared_ptr<Platform::Bundle> bundle;
        std::string error;
    };
    void BeginLoad();
    bool IsStalled();
    void NameWhatIsBroken() const;

    ResourceMgr& m_mgr;
    enum class State { Preload, Load, Done } m_state = State::Preload;
    std::shared_ptr<std::set<std::string>> m_pendingDependencies =
        std::make_shared<std::set<std::string>>();  // shared with their answers
    std::string m_finalName;                        // the file's
    std::shared_ptr<Platform::Transfer> m_transfer;
    std::shared_ptr<Opened> m_opened;  // filled beside the main thread
    float m_lastProgress = 0;
    double m_moved = 0;  // real seconds since the start, at the last progress
};

}  // namespace EngineCore
