#include "engine/resources/ResourceLoader.h"

#include "engine/resources/ResourceMgr.h"
#include "engine/resources/WWWUtil.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Digest.h"

namespace EngineCore {

using namespace Platform;

static constexpr double MaxLoadTime = 30;  // without progress, in seconds

ResourceLoader::ResourceLoader(ResourceMgr& mgr, Resource wanted) : resource(std::move(wanted)), m_mgr(mgr) {
    auto& dependencies = mgr.rbl.GetBundle(resource.Name)->Dependencies;
    auto pending = pendingDependencies;
    pending->insert(dependencies.begin(), dependencies.end());
    for (auto& needed : dependencies)
        // Also called for broken dependencies: the bundle is loaded without them.
        mgr.abg.PreloadBundle(needed, Bind(nullptr, [pending, needed] { pending->erase(needed); }),
                              resource.Priority, true);
}

void ResourceLoader::Update() {
    if (mState == MultiLoaderState::Preload && pendingDependencies->empty()) BeginLoad();
    if (mState != MultiLoaderState::Load) return;
    if (m_transfer->IsDone()) {
        mState = MultiLoaderState::Done;
        resource.AssetBundle = m_opened->bundle;
        if (!resource.AssetBundle) LogError();
    } else if (IsStalled()) {
        BeginLoad();
    }
}

void ResourceLoader::BeginLoad() {
    mState = MultiLoaderState::Load;
    mLastProgress = 0;
    m_lastProgressTime = Clock::SinceStart();
    m_opened = std::make_shared<Opened>();
    auto* item = m_mgr.m_localBundlemapParser.GetBundleItemFromOriginalName(resource.Name);
    mRealName = item ? item->FinalName : resource.Name;
    auto open = [opened = m_opened, name = resource.Name, md5 = item ? item->MD5 : ""](std::string& bytes) {
        if (!md5.empty() && Md5Hex(bytes) != md5)
            opened->error = "it doesn't match the bundle map";
        else
            opened->bundle = Bundle::Open(name, std::move(bytes), opened->error);
    };
    m_transfer = Transfer::File(WWWUtil::GetPathNew(mRealName), open);
}

bool ResourceLoader::IsStalled() {
    double now = Clock::SinceStart();
    float before = std::exchange(mLastProgress, m_transfer->Progress());
    if (mLastProgress != before) m_lastProgressTime = now;
    return now - m_lastProgressTime > MaxLoadTime;
}

void ResourceLoader::LogError() const {
    auto& error = m_transfer->Error().empty() ? m_opened->error : m_transfer->Error();
    DebugUtil::LogErrorFormat("bundle {0} can't be used: {1}", {WWWUtil::GetPathNew(mRealName), error});
    // So that the next update downloads the file again.
    if (EngineDelegateCore::DynamicResource()) Folders::Persistent().Delete(mRealName);
}

}  // namespace EngineCore
