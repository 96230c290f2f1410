#pragma once
#include <functional>
#include <memory>
#include <set>
#include <string>

#include "engine/kernel/LoadPriority.h"
#include "events/ResourceEvent.h"
#include "platform/assets/Bundle.h"
#include "platform/system/Transfer.h"

namespace EngineCore {

class ResourceMgr;

// Reads one file beside the main thread, once the bundles that it depends on are there. A read that stalls
// starts over.
class ResourceLoader {
public:
    ResourceLoader(std::string name, LoadPriority priority) : Priority(priority), m_name(std::move(name)) {}

    LoadPriority Priority;
    bool IsRawResource = false;  // as it is; else it is a bundle

    void Update(ResourceMgr& mgr);
    bool IsReading() const { return m_state == MultiLoaderState::Load; }
    bool IsAllDone() const { return m_state == MultiLoaderState::Done; }
    // Once done. None when the file is missing or broken: an error line has named a bundle then.
    std::shared_ptr<Platform::Bundle> AssetBundle() const { return m_opened->bundle; }
    std::optional<std::string> Text() const;

private:
    enum class MultiLoaderState { None, Preload, Load, Done };
    struct Opened {
        std::shared_ptr<Platform::Bundle> bundle;
        std::string error;
    };
    void BeginPreload(ResourceMgr& mgr);
    void BeginLoad(ResourceMgr& mgr);
    bool IsStalled();
    void NameWhatIsBroken() const;

    std::string m_name, m_finalName;
    MultiLoaderState m_state = MultiLoaderState::None;
    std::shared_ptr<std::set<std::string>> m_pendingDependencies;  // shared with their answers
    std::shared_ptr<Platform::Transfer> m_transfer;
    std::shared_ptr<Opened> m_opened = std::make_shared<Opened>();  // filled beside the main thread
    float m_lastProgress = 0;
    double m_moved = 0;  // real seconds since the start, at the last progress
};

// A file on its way, and whoever waits for it.
class Resource {
public:
    using TextCallback = EngineCoreEvents::ResourceEvent::TextCallback;
    using WWWCallback = std::function<void(const Resource&)>;

    Resource(std::string name, LoadPriority priority, WWWCallback gotWWW)
        : Name(std::move(name)), Loader(Name, priority), m_gotWWW(std::move(gotWWW)) {}

    const std::string Name;
    ResourceLoader Loader;
    bool DependencyResource = false;  // the bundle alone is wanted, and none of its assets yet

    void AddGotTextCallback(const TextCallback& callback);
    void OnLoadRes() const;  // tells them: the one who made it first

private:
    WWWCallback m_gotWWW;
    std::vector<std::pair<TextCallback, Platform::AnyRef>> m_gotText;  // with the receivers
};

}  // namespace EngineCore
