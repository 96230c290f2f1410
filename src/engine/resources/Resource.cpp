#include "engine/resources/Resource.h"

#include "engine/resources/ResourceMgr.h"
#include "engine/resources/WWWUtil.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Digest.h"

namespace EngineCore {

using namespace Platform;

static constexpr double MaxLoadTime = 30;  // seconds without progress, after which a read starts over

void ResourceLoader::Update(ResourceMgr& mgr) {
    if (m_state == MultiLoaderState::None) BeginPreload(mgr);
    if (m_state == MultiLoaderState::Preload && m_pendingDependencies->empty()) BeginLoad(mgr);
    if (m_state != MultiLoaderState::Load) return;
    if (m_transfer->IsDone()) {
        m_state = MultiLoaderState::Done;
        if (!IsRawResource && !m_opened->bundle) NameWhatIsBroken();
    } else if (IsStalled()) {
        m_state = MultiLoaderState::None;
    }
}

void ResourceLoader::BeginPreload(ResourceMgr& mgr) {
    m_state = MultiLoaderState::Preload;
    auto pending = m_pendingDependencies = std::make_shared<std::set<std::string>>();
    auto* info = IsRawResource ? nullptr : mgr.GetBundle(m_name);
    if (!info) return;
    pending->insert(info->Dependencies.begin(), info->Dependencies.end());
    for (auto& name : info->Dependencies)
        // One that can't be read holds nobody up.
        mgr.abg.PreloadBundle(name, Bind(nullptr, [pending, name] { pending->erase(name); }), Priority, true);
}

void ResourceLoader::BeginLoad(ResourceMgr& mgr) {
    m_state = MultiLoaderState::Load;
    m_lastProgress = 0;
    m_moved = Clock::SinceStart();
    auto* item = IsRawResource ? nullptr : mgr.bundlemap.GetBundleItemFromOriginalName(m_name);
    m_finalName = item ? item->FinalName : m_name;
    auto path = WWWUtil::GetPathNew(m_finalName);
    if (IsRawResource) {
        m_transfer = Transfer::File(path);
        return;
    }
    m_opened = std::make_shared<Opened>();
    m_transfer = Transfer::File(
        path, [opened = m_opened, name = m_name, md5 = item ? item->MD5 : ""](std::string& bytes) {
            if (!md5.empty() && Md5Hex(bytes) != md5)
                opened->error = "it is not the one that the map names";
            else
                opened->bundle = Bundle::Open(name, std::move(bytes), opened->error);
        });
}

bool ResourceLoader::IsStalled() {
    double now = Clock::SinceStart();
    float before = std::exchange(m_lastProgress, m_transfer->Progress());
    if (m_lastProgress != before) m_moved = now;
    return now - m_moved > MaxLoadTime;
}

void ResourceLoader::NameWhatIsBroken() const {
    auto& error = m_transfer->Error().empty() ? m_opened->error : m_transfer->Error();
    Log::Error("bundle ", WWWUtil::GetPathNew(m_finalName), " can't be used: ", error);
    // The next start misses it, and fetches it again.
    if (EngineDelegateCore::DynamicResource()) Folders::Persistent().Delete(m_finalName);
}

std::optional<std::string> ResourceLoader::Text() const {
    return m_transfer->Error().empty() ? std::optional(m_transfer->Bytes()) : std::nullopt;
}

void Resource::AddGotTextCallback(const TextCallback& callback) {
    Loader.IsRawResource = true;
    m_gotText.emplace_back(callback, callback.Receiver());
}
void Resource::OnLoadRes() const {
    m_gotWWW(*this);
    for (auto& [callback, receiver] : m_gotText) Guarded("text", [&] { callback(Name, Loader.Text()); });
}

}  // namespace EngineCore
