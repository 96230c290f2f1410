#include "engine/resources/ResourceLoader.h"

#include "engine/resources/ResourceMgr.h"
#include "engine/resources/WWWUtil.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Digest.h"

namespace EngineCore {

using namespace Platform;

static constexpr double MaxLoadTime = 30;  // A read is restarted after so many seconds without progress.

// A Resource is a requested bundle (a file with assets). `abg`, the AssetBundleGroup, loads its dependencies.
ResourceLoader::ResourceLoader(ResourceMgr& mgr, Resource requested)
    : resource(std::move(requested)), m_mgr(mgr) {
    auto& dependencies = mgr.GetBundle(resource.Name)->Dependencies;
    auto pending = pendingDependencies;
    pending->insert(dependencies.begin(), dependencies.end());
    for (auto& dependency : dependencies)
        // The callback also runs if the dependency is broken. The bundle is then loaded without it.
        mgr.abg.PreloadBundle(dependency, Bind([pending, dependency] { pending->erase(dependency); }),
                              resource.Priority, /*onlyOpenFile=*/true);
}

void ResourceLoader::Update() {
    // Even if the read is done at once, it ends in the next frame. Otherwise, the next read would begin now,
    // and so on: many quick reads could overtake an urgent one.
    if (mState == MultiLoaderState::Preload && pendingDependencies->empty()) return BeginLoad();
    if (mState != MultiLoaderState::Load) return;
    if (m_transfer->IsDone()) {
        mState = MultiLoaderState::Done;
        resource.AssetBundle = m_openResult->bundle;
        if (!resource.AssetBundle) HandleBrokenFile();
    } else if (!IsProgressing()) {
        BeginLoad();  // The read has stalled: start a new one.
    }
}

void ResourceLoader::BeginLoad() {
    mState = MultiLoaderState::Load;
    mLastProgress = 0;
    m_lastProgressTime = Clock::SinceStart();
    m_openResult = std::make_shared<OpenResult>();
    // The name of the bundle's file (FinalName) can differ from that of the bundle (the original name).
    auto* item = m_mgr.m_localBundlemapParser.GetBundleItemFromOriginalName(resource.Name);
    if (!item) DebugUtil::LogWarning(resource.Name, " not found in BundleMap");
    mRealName = item ? item->FinalName : resource.Name;
    // Checks and opens the file after it has been read, on a worker thread.
    auto open = [result = m_openResult, name = resource.Name,
                 md5 = item ? item->MD5 : ""](std::string& bytes) {
        result->matchesMap = md5.empty() || Md5Hex(bytes) == md5;
        if (result->matchesMap)
            result->bundle = Bundle::Open(name, std::move(bytes), result->error);
        else
            result->error = "it doesn't match the bundle map";
    };
    m_transfer = Transfer::File(WWWUtil::GetPathNew(mRealName), open);
}

bool ResourceLoader::IsProgressing() {
    double now = Clock::SinceStart();
    float previousProgress = std::exchange(mLastProgress, m_transfer->Progress());
    if (mLastProgress != previousProgress) m_lastProgressTime = now;
    return now - m_lastProgressTime <= MaxLoadTime;
}

void ResourceLoader::HandleBrokenFile() const {
    auto& error = m_transfer->Error().empty() ? m_openResult->error : m_transfer->Error();
    DebugUtil::LogErrorFormat("bundle {0} can't be used: {1}", {WWWUtil::GetPathNew(mRealName), error});
    // With a resource server, the file can be a damaged download. Delete it: the next update downloads it
    // again. If it is as the server offers it, that wouldn't help. RejectDownloads() then rejects the
    // server's map.
    if (EngineDelegateCore::DynamicResource() && !m_openResult->matchesMap)
        Folders::Cache().Delete(mRealName);
}

}  // namespace EngineCore
