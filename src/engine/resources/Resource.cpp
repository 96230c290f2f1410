#include "engine/resources/Resource.h"

#include "engine/resources/ResourceMgr.h"
#include "engine/resources/WWWUtil.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Digest.h"

namespace EngineCore {

using namespace Platform;

static constexpr double MaxLoadTime = 30;  // seconds without progress, after which a read starts over

Resource::Resource(ResourceMgr& mgr, const std::string& name, LoadPriority priority, bool dependencyResource)
    : Name(name), Priority(priority), DependencyResource(dependencyResource), m_mgr(mgr) {
    auto& dependencies = mgr.rbl.GetBundle(name)->Dependencies;
    auto pending = m_pendingDependencies;
    pending->insert(dependencies.begin(), dependencies.end());
    for (auto& needed : dependencies)
        // One that can't be read holds nobody up.
        mgr.abg.PreloadBundle(needed, Bind(nullptr, [pending, needed] { pending->erase(needed); }), priority,
                              true);
}

void Resource::Update() {
    if (m_state == State::Preload && m_pendingDependencies->empty()) BeginLoad();
    if (m_state != State::Load) return;
    if (m_transfer->IsDone()) {
        m_state = State::Done;
        if (!m_opened->bundle) NameWhatIsBroken();
    } else if (IsStalled()) {
        BeginLoad();
    }
}

void Resource::BeginLoad() {
    m_state = State::Load;
    m_lastProgress = 0;
    m_moved = Clock::SinceStart();
    m_opened = std::make_shared<Opened>();
    auto* item = m_mgr.bundlemap.GetBundleItemFromOriginalName(Name);
    m_finalName = item ? item->FinalName : Name;
    auto open = [opened = m_opened, name = Name, md5 = item ? item->MD5 : ""](std::string& bytes) {
        if (!md5.empty() && Md5Hex(bytes) != md5)
            opened->error = "it is not the one that the map names";
        else
            opened->bundle = Bundle::Open(name, std::move(bytes), opened->error);
    };
    m_transfer = Transfer::File(WWWUtil::GetPathNew(m_finalName), open);
}

bool Resource::IsStalled() {
    double now = Clock::SinceStart();
    float before = std::exchange(m_lastProgress, m_transfer->Progress());
    if (m_lastProgress != before) m_moved = now;
    return now - m_moved > MaxLoadTime;
}

void Resource::NameWhatIsBroken() const {
    auto& error = m_transfer->Error().empty() ? m_opened->error : m_transfer->Error();
    Log::Error("bundle ", WWWUtil::GetPathNew(m_finalName), " can't be used: ", error);
    // The next start misses it, and fetches it again.
    if (EngineDelegateCore::DynamicResource()) Folders::Persistent().Delete(m_finalName);
}

}  // namespace EngineCore
